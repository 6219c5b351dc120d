import { expect, test, vi } from "vitest";
import { page } from "vitest/browser";
import type { GradingScale } from "@/store/core/records";
import { render } from "@/testing/render";
import { type QuestionRowState, StudentQuestionRow } from "./student-question-row";

const student = { id: "s", firstName: "مریم", lastName: "نادری" };

function show(state: Partial<QuestionRowState>, scale: GradingScale = "descriptive4", takesScore = true) {
  const [onSelect, onScore] = [vi.fn(), vi.fn()];
  const row = (
    <StudentQuestionRow
      state={{ student, level: null, ...state }}
      onSelect={onSelect}
      scale={scale}
      onScore={takesScore ? onScore : undefined}
    />
  );
  render(<ul>{row}</ul>);
  return { onSelect, onScore };
}

test("a tap gives the level, a tap on the chosen one takes it back", async () => {
  const { onSelect } = show({ level: "good" });
  await page.getByRole("button", { name: "خیلی خوب" }).click();
  await page.getByRole("button", { name: "خوب", exact: true, pressed: true }).click();
  expect(onSelect.mock.calls).toEqual([
    ["s", "veryGood"],
    ["s", null],
  ]);
  await expect.element(page.getByRole("textbox")).not.toBeInTheDocument();
});

test("out of 20 the row takes a score and names its level", async () => {
  const { onScore } = show({ level: "veryGood", score: 18 }, "numeric20");
  await expect.element(page.getByText("خیلی خوب")).toBeVisible();
  await page.getByRole("button", { name: "۱۶" }).click();
  expect(onScore).toHaveBeenCalledWith("s", 16);
});

test("where no score is taken the levels stay", async () => {
  show({}, "numeric20", false);
  await expect.element(page.getByRole("button", { name: "تلاش" })).toBeVisible();
});

test.each([
  [undefined, "مریم نادری"],
  [3, "مریم نادری"],
  [10, "مریم نادری۱ هفته"],
  [40, "مریم نادری۱ ماه"],
  [null, "مریم نادریهنوز ارزیابی نشده"],
])("assessed %s days ago", async (daysSinceAssessed, text) => {
  show({ daysSinceAssessed });
  await expect.element(page.getByRole("listitem")).toHaveTextContent(`${text}تلاشقابل قبولخوبخیلی خوب`);
});
