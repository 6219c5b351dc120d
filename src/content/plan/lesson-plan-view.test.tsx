import { expect, test } from "vitest";
import { page } from "vitest/browser";
import { emptyMedia } from "@/content/model/media-refs";
import { revertedToOriginal } from "@/content/model/reverted-to-original";
import type { LessonContent, StepNote } from "@/store/core/records";
import { freshDatabase } from "@/testing/database";
import { render } from "@/testing/render";
import { seedTopics } from "@/testing/seed-topics";
import { LessonPlanView } from "./lesson-plan-view";

freshDatabase();

const text = (words: string) => page.getByText(words, { exact: true });
const button = (name: string) => page.getByRole("button", { name, exact: true });

async function topicWith(fields: Partial<LessonContent>): Promise<LessonContent> {
  const [topic] = await seedTopics(3, "subj_g3_2", [{ topic: "جمع", ...fields }]);
  if (!topic) throw new Error("No topic was stored.");
  return topic;
}

test("a plan folds away; only what concerns safety never does", async () => {
  const notes: StepNote[] = [
    { type: "praise", text: "آفرین بگو" },
    { type: "safety", text: "قیچی نوک‌تیز نباشد" },
    { type: "pause", text: "۱۰ ثانیه صبر کن" },
  ];
  const content = await topicWith({
    teachingSteps: [{ duration: 15, title: "ساختن", description: "چینه‌ها را بده", notes, media: [] }],
    teacherNotes: [{ type: "preparation", text: "کارت‌ها را ببُر" }],
    media: { ...emptyMedia(), worksheet: [{ assetId: " ", caption: "کاربرگ گم‌شده" }] },
  });
  render(<LessonPlanView content={content} color="" />);
  const edit = page.getByRole("link", { name: "ویرایش" });
  await expect
    .element(edit)
    .toHaveAttribute("href", `/lesson-bank?content=${encodeURIComponent("جمع")}&edit=1`);
  await expect.element(text("کارت‌ها را ببُر")).not.toBeInTheDocument();
  await button("پیش از جلسه (۱)").click();
  await expect.element(text("کارت‌ها را ببُر")).toBeVisible();
  expect(button("نکات معلم").query()).toBeNull();
  expect(button("منابع رسانه‌ای جلسه").query()).toBeNull();

  expect(text("چینه‌ها را بده").query()).toBeNull();
  await button("گام‌های تدریس").click();
  await expect.element(text("۱۵ دقیقه")).toBeVisible();
  await expect.element(text("قیچی نوک‌تیز نباشد")).toBeVisible();
  expect(text("آفرین بگو").query()).toBeNull();
  await button("نکات آموزشی (۲)").click();
  await expect.element(text("آفرین بگو")).toBeVisible();
});

test("a topic can be read after a revert that has emptied its lists", async () => {
  const edited = await topicWith({ originalSnapshot: { topic: "جمع", source: "index" } });
  render(<LessonPlanView content={revertedToOriginal(edited)} color="#dc2626" />);
  await button("گام‌های تدریس").click();
  expect(page.getByRole("link").query()).toBeNull();
  await button("بازخورد").click();
  await expect.element(page.getByPlaceholder(/^این طرح درس چه نکته‌ای داشت/)).toBeVisible();
});
