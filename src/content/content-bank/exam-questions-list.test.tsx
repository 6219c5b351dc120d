import { expect, test, vi } from "vitest";
import { page } from "vitest/browser";
import type { ExamSampleQuestion } from "@/store/core/records";
import { replaceProperty } from "@/testing/fake-browser";
import { render } from "@/testing/render";
import { ExamQuestionsList } from "./exam-questions-list";
import { allQuestionsText, questionText } from "./question-text";

const sum: ExamSampleQuestion = { type: "short_answer", question: "۲+۲؟", answer: "۴", answerNote: "چهار" };
const pick: ExamSampleQuestion = {
  type: "multiple_choice",
  question: "کدام؟",
  answer: "ب",
  options: ["الف", "ب", "پ", "ت"],
};
const groups = [
  { lessonContentId: "t:1", topic: "جمع", questions: [sum, pick] },
  { lessonContentId: "t:2", topic: "تفریق", questions: [sum] },
];

test("a question is copied with its options, and with its answer only while that is shown", () => {
  expect(questionText(sum, false)).toBe("۲+۲؟");
  expect(questionText(pick, true)).toBe("کدام؟\n   ۱) الف\n   ۲) ب\n   ۳) پ\n   ۴) ت\n   پاسخ: ب");
  expect(allQuestionsText(groups, false)).toBe(
    "جمع\n۱. ۲+۲؟\n۲. کدام؟\n   ۱) الف\n   ۲) ب\n   ۳) پ\n   ۴) ت\n\nتفریق\n۱. ۲+۲؟",
  );
});

test("answers show on demand, and only what has reached the clipboard is ticked", async () => {
  const writeText = vi.fn().mockRejectedValueOnce(new Error("refused")).mockResolvedValue(undefined);
  replaceProperty(navigator, "clipboard", () => ({ writeText }));
  render(<ExamQuestionsList groups={groups} />);
  const copyOne = page.getByRole("button", { name: "کپی سوال" }).first();
  const tick = () => copyOne.element().querySelector(".lucide-check");

  await expect.element(page.getByText("چهار", { exact: true })).not.toBeInTheDocument();
  await copyOne.click();
  expect(tick()).toBeNull();
  await page.getByRole("button", { name: "نمایش پاسخ‌ها" }).click();
  await expect.element(page.getByText("چهار", { exact: true }).first()).toBeVisible();
  await copyOne.click();
  await vi.waitFor(() => expect(tick()).not.toBeNull());
  expect(writeText).toHaveBeenLastCalledWith("۲+۲؟\n   پاسخ: ۴");
  await expect.element(page.getByRole("button", { name: "کپی همه با پاسخ" })).toBeVisible();
});
