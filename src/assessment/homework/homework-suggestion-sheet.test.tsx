import { expect, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import { db } from "@/store/core/db";
import type { HomeworkLevel, LessonContent } from "@/store/core/records";
import { setReadOnlyMode } from "@/store/core/write-guards";
import { fixClock } from "@/testing/clock";
import { freshDatabase } from "@/testing/database";
import { render } from "@/testing/render";
import { seedClassroom, seedLessons } from "@/testing/seed";
import { seedTopics } from "@/testing/seed-topics";
import { until } from "@/testing/until";
import { homeworkDueDateLimit } from "./homework-due-date-limit";
import { HomeworkSuggestionSheet } from "./homework-suggestion-sheet";

freshDatabase();

const GRADE = 5;
const MATH = "subj_g5_2";
const suggest = (level: HomeworkLevel, text: string) => ({ level, text });

/** A Saturday on which mathematics is next taught on Monday. */
async function offer(topics: Parameters<typeof seedTopics>[2], lessons = [3]) {
  fixClock("2026-11-07T10:00:00+03:30");
  const classroom = await seedClassroom({ grade: GRADE });
  await seedLessons(
    classroom,
    lessons.map((dayOfWeek) => ({ dayOfWeek, lessonOrder: 1, subjectId: MATH })),
  );
  const [content = null, secondaryContent] = await seedTopics(GRADE, MATH, topics);
  const [onSkip, onCreated] = [vi.fn(), vi.fn()];
  const sheet = (open: boolean, topic: LessonContent | null = content) => (
    <HomeworkSuggestionSheet
      open={open}
      subjectId={MATH}
      subjectName="ریاضی"
      content={topic}
      secondaryContent={secondaryContent}
      onSkip={onSkip}
      onCreated={onCreated}
    />
  );
  const { rerender } = render(sheet(true));
  return { onSkip, onCreated, reopen: () => [rerender(sheet(false)), rerender(sheet(true, null))] };
}

const save = () => page.getByRole("button", { name: /^ثبت/ });
const text = () => page.getByRole("textbox", { name: "تکلیف دستی" });

test("what she ticks and what she writes is stored with the subject's next lesson as its due date", async () => {
  const { onCreated } = await offer([
    { topic: "کسر", homeworkSuggestions: [suggest("group", "بازی"), suggest("general", "صفحه ۱۲")] },
    { topic: "اعشار", homeworkSuggestions: [suggest("creative", "نقاشی"), suggest("group", " ")] },
  ]);
  await expect.element(page.getByRole("radio", { name: "دوشنبه ۱۸ آبان (روز برگزاری)" })).toBeVisible();
  await expect.element(page.getByRole("heading", { name: "اعشار" })).toBeVisible();
  await expect.element(save()).toBeDisabled();
  await page.getByRole("button", { name: /بازی/ }).click();
  await page.getByRole("button", { name: /نقاشی/ }).click();
  await text().fill(" تمرین ۳ ");
  await expect.element(save()).toHaveTextContent("ثبت ۳ تکلیف");
  await save().click();

  await until(() => expect(onCreated).toHaveBeenCalled());
  const stored = await db.homework.bulkGet(onCreated.mock.calls[0]?.[0]);
  expect(stored).toMatchObject([
    { title: "بازی", difficultyLevel: "group", lessonContentId: "کسر", dueDate: "2026-11-09" },
    { title: "نقاشی", difficultyLevel: "creative", lessonContentId: "اعشار" },
    { title: "تمرین ۳", difficultyLevel: "general", lessonContentId: "کسر", assignedStudentIds: [] },
  ]);
});

test("a refused save leaves every choice, and can be tried again", async () => {
  const { onSkip, onCreated } = await offer([{ topic: "کسر", homeworkSuggestions: [] }], []);
  await expect.element(page.getByRole("radio", { name: "۱۷ آبان (روز کاری بعد)" })).toBeVisible();
  await text().fill("   ");
  await expect.element(save()).toBeDisabled();
  await text().fill("تمرین ۳");
  await page.getByRole("radio", { name: "بدون مهلت" }).click();
  setReadOnlyMode(db.name, true);
  await save().click();
  await expect.element(page.getByRole("alert")).toBeVisible();
  await userEvent.click(document.body, { position: { x: 5, y: 5 } });
  expect(onSkip, "a stray tap beside the sheet").not.toHaveBeenCalled();
  setReadOnlyMode(db.name, false);
  await save().click();
  await until(() => expect(onCreated).toHaveBeenCalled());
  const [stored] = await db.homework.toArray();
  expect(stored).toMatchObject({ title: "تمرین ۳" });
  expect(stored).not.toHaveProperty("dueDate");
});

test("the next offer starts anew", async () => {
  const { reopen } = await offer([{ topic: "کسر", homeworkSuggestions: [suggest("general", "صفحه ۱۲")] }]);
  await text().fill("تمرین ۳");
  reopen();
  await expect.element(text()).toHaveValue("");
  await expect.element(page.getByRole("button", { name: /صفحه ۱۲/ })).not.toBeInTheDocument();
});

test.each([
  ["three months later, after a Friday", "2026-11-07", "2027-02-06"],
  ["on the last day of a shorter month", "2026-09-22", "2026-12-21"],
  ["in the next year", "2027-01-24", "2027-04-24"],
])("a due date ends %s", (_, today, limit) => {
  expect(homeworkDueDateLimit(new Date(`${today}T12:00:00`))).toBe(limit);
});
