import { expect, onTestFinished, test, vi } from "vitest";
import { page } from "vitest/browser";
import { db } from "@/store/core/db";
import { setReadOnlyMode } from "@/store/core/write-guards";
import { repositories } from "@/store/repositories/repositories";
import { fixClock } from "@/testing/clock";
import { freshDatabase } from "@/testing/database";
import { render } from "@/testing/render";
import { type Lesson, seedClassroom, seedLessons, seedSubjects } from "@/testing/seed";
import { TeacherWeekView } from "./teacher-week-view";

freshDatabase();

const MATH = "subj_g7_2";
const SCIENCE = "subj_g7_3";
const button = (name: string | RegExp) => page.getByRole("button", { name, exact: true });
const choice = (name: string) => page.getByRole("radio", { name, exact: true });
const text = (words: string) => page.getByText(words, { exact: true });
const sheet = (name: string) => page.getByRole("dialog", { name });

/** Two classes of grade 7: "هفتم الف" alternates and is in its odd week, "هفتم ب" has the same lessons every week. */
async function showWeek(first: Partial<Lesson>[], second: Partial<Lesson>[] = []) {
  fixClock("2026-11-09T08:00:00+03:30");
  await seedSubjects(7);
  const a = await seedClassroom({ name: "هفتم الف", grade: 7, rotationAnchor: "2026-11-07" });
  const b = await seedClassroom({ name: "هفتم ب", grade: 7, isActive: false });
  const complete = (lesson: Partial<Lesson>) => ({
    dayOfWeek: 1,
    lessonOrder: 1,
    subjectId: MATH,
    ...lesson,
  });
  await seedLessons(a, first.map(complete));
  await seedLessons(b, second.map(complete));
  render(<TeacherWeekView startsAtToday={false} />);
  return { a, b };
}

test("a clash is counted, and gone once one of the lessons has moved to a free time", async () => {
  await showWeek([{}], [{ subjectId: SCIENCE }]);
  await expect.element(page.getByRole("status")).toHaveTextContent(/^۱ تداخل: دو کلاس در یک روز و یک زنگ/);
  await expect.element(text("تداخل")).toBeVisible();

  await button("افزودن جلسه، یکشنبه").click();
  await expect.element(choice("یکشنبه")).toBeChecked();
  await expect.element(button("ذخیره")).toBeDisabled();
  await choice("۳").click();
  await choice("علوم").click();
  await choice("هفتم ب").click();
  await expect.element(button("ذخیره")).toBeDisabled();
  await choice("علوم").click();
  await button("ذخیره").click();
  await expect.element(button(/^هفتم ب ?علوم$/).nth(1)).toBeVisible();

  await button(/^هفتم ب ?علوم$/)
    .first()
    .click();
  await expect.element(sheet("ویرایش جلسه")).toHaveTextContent("هفتم ب · شنبه زنگ ۱");
  await expect
    .element(sheet("ویرایش جلسه"))
    .toHaveTextContent("تداخل با «هفتم الف، ریاضی»؛ باز هم ذخیره می‌شود.");
  await button("حذف این جلسه").click();
  await expect.element(text("تداخل")).not.toBeInTheDocument();
  expect(button(/^هفتم ب/).elements()).toHaveLength(1);
});

test("a tap on the sheet's button never reaches the chips that have scrolled below it", async () => {
  const { innerWidth, innerHeight } = window;
  onTestFinished(() => page.viewport(innerWidth, innerHeight));
  await page.viewport(390, 420);
  await showWeek([{}]);
  await button("افزودن جلسه، یکشنبه").click();
  await expect.element(button("ذخیره")).toBeInViewport();
  const foot = button("ذخیره").element();
  const { left, top, width, height } = foot.getBoundingClientRect();
  for (let x = left + 20; x < left + width - 20; x += 10)
    expect(foot.contains(document.elementFromPoint(x, top + height / 2))).toBe(true);
});

test("a lesson stays within a small phone, whatever its class is called", async () => {
  const { innerWidth, innerHeight } = window;
  onTestFinished(() => page.viewport(innerWidth, innerHeight));
  await page.viewport(320, 568);
  await showWeek([{}]);
  await db.classrooms.toCollection().modify({ name: "۱۲۳۴۵۶۷۸۹۰".repeat(4) });
  await expect.element(button(/^۱۲۳/)).toBeVisible();
  const lesson = button(/^۱۲۳/).element();
  expect(lesson.scrollWidth).toBeLessThanOrEqual(lesson.clientWidth);
});

test("a lesson of every week is narrowed to the odd ones, and this week follows the day", async () => {
  await showWeek([{}]);
  await button(/^هفتم الف/).click();
  await expect.element(text("این هفته برای هفتم الف: فرد")).toBeVisible();
  await choice("فقط هفته‌ی فرد").click();
  await button("ذخیره").click();
  await expect.element(button(/^هفتم الف ?ریاضی \(این هفته\)$/)).toBeVisible();

  fixClock("2026-11-14T08:00:00+03:30");
  window.dispatchEvent(new Event("focus"));
  await expect.element(button(/^هفتم الف ?ریاضی \(هفته‌ی بعد\)$/)).toBeVisible();
});

test("a lesson that both weeks have alike is one, and a change or a deletion covers both", async () => {
  const { a } = await showWeek([
    { weekParity: "odd" },
    { weekParity: "even" },
    { lessonOrder: 2, weekParity: "odd" },
    { lessonOrder: 2, weekParity: "even" },
    { lessonOrder: 3, weekParity: "odd" },
    { lessonOrder: 3, weekParity: "even", subjectId: SCIENCE },
  ]);
  const storedAt = async (lessonOrder: number) =>
    (await repositories.weeklySchedule.getByClassroomId(a.id))
      .filter((row) => row.lessonOrder === lessonOrder)
      .map((row) => [row.subjectId, row.weekParity ?? "every"]);
  const everyWeek = button(/^هفتم الف ?ریاضی$/);
  await expect.element(everyWeek.first()).toBeVisible();
  expect(everyWeek.elements()).toHaveLength(2);
  expect(button(/^هفتم الف/).elements()).toHaveLength(4);

  await everyWeek.first().click();
  await expect.element(choice("هر هفته")).toBeChecked();
  await choice("علوم").click();
  await button("ذخیره").click();
  await expect.element(button(/^هفتم الف ?علوم$/)).toBeVisible();
  expect(await storedAt(1)).toEqual([[SCIENCE, "every"]]);

  await everyWeek.click();
  await button("حذف این جلسه").click();
  await expect.element(everyWeek).not.toBeInTheDocument();
  expect(await storedAt(2)).toEqual([]);
  expect(await storedAt(3)).toHaveLength(2);
});

test("saving without a change writes nothing, also for a class whose weeks alternate no more", async () => {
  const { a } = await showWeek([{ weekParity: "odd" }, { weekParity: "even", subjectId: SCIENCE }]);
  await repositories.classroom.update({ id: a.id, rotationAnchor: undefined });
  const before = await db.weeklySchedules.toArray();
  await button(/^هفتم الف ?ریاضی/).click();
  expect(choice("هر هفته").elements()).toEqual([]);
  await button("ذخیره").click();
  await expect.element(sheet("ویرایش جلسه")).not.toBeInTheDocument();
  expect(await db.weeklySchedules.toArray()).toEqual(before);
});

test("a new lesson says whose place it takes", async () => {
  await showWeek([{ weekParity: "even", subjectId: SCIENCE }]);
  await button("افزودن جلسه، شنبه").click();
  await choice("۱").click();
  await expect.element(text("جای «علوم» همین کلاس را می‌گیرد.")).toBeVisible();
  await choice("فقط هفته‌ی فرد").click();
  await expect.element(text("جای «علوم» همین کلاس را می‌گیرد.")).not.toBeInTheDocument();
});

test("a refused write says why and keeps the choice", async () => {
  await showWeek([{}]);
  setReadOnlyMode(db.name, true);
  await button(/^هفتم الف/).click();
  await choice("علوم").click();
  await button("ذخیره").click();
  await expect.element(page.getByRole("alert")).toHaveTextContent(/[آ-ی]/);
  await expect.element(choice("علوم")).toBeChecked();
  await expect.element(button("ذخیره")).toBeEnabled();
});

test("a wide screen has a place for every lesson, a sixth one included", async () => {
  await page.viewport(1280, 900);
  await showWeek([{ lessonOrder: 6 }]);
  await expect.element(page.getByRole("columnheader", { name: "زنگ ۶" })).toBeVisible();
  await button("افزودن جلسه، چهارشنبه زنگ ۲").click();
  await expect.element(choice("چهارشنبه")).toBeChecked();
  await expect.element(choice("۲")).toBeChecked();
  await page.viewport(390, 420);
});

test("without any lesson the first one can be added", async () => {
  await showWeek([]);
  await expect.element(text("هنوز جلسه‌ای در برنامه‌ی کلاس‌ها نیست")).toBeVisible();
  await button("افزودن جلسه").click();
  await expect.element(choice("شنبه")).toBeChecked();
});

test("lessons that go while their file is being chosen are missed in words", async () => {
  const { a } = await showWeek([{}]);
  await button("دانلود").click();
  await expect.element(sheet("خروجی PDF همه‌ی کلاس‌ها")).toBeVisible();
  await repositories.weeklySchedule.replaceSchedule(a.id, []);
  await expect.element(text("هنوز جلسه‌ای در برنامه‌ی کلاس‌ها نیست")).toBeInTheDocument();
  await button("ذخیره").click();
  await expect.element(sheet("خروجی PDF همه‌ی کلاس‌ها")).toHaveTextContent("اول برای کلاس‌ها جلسه بگذار.");
});

test("a failed read is no empty week", async () => {
  const read = vi
    .spyOn(repositories.weeklySchedule, "getByClassroomId")
    .mockRejectedValue(new Error("broken"));
  await showWeek([{}]);
  await expect.element(page.getByRole("alert")).toHaveTextContent("خطا در بارگذاری برنامه‌ی همه‌ی کلاس‌ها");
  read.mockRestore();
});
