import { beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import { hasPendingWork } from "@/shell/classroom/pending-work";
import { db } from "@/store/core/db";
import type { Classroom } from "@/store/core/records";
import { repositories } from "@/store/repositories/repositories";
import { getCurrentWeekParity } from "@/store/rules/parity";
import { fixClock } from "@/testing/clock";
import { freshDatabase } from "@/testing/database";
import { replaceProperty } from "@/testing/fake-browser";
import { render } from "@/testing/render";
import { seedClassroom, seedSubjects, seedTimetable } from "@/testing/seed";
import { until } from "@/testing/until";
import { ScheduleEditPage } from "./schedule-edit-page";

freshDatabase();
/** Monday, 9 November: in the even week of the first anchor, in the odd week of the second. */
const EVEN_NOW = "2026-10-31";
const ODD_NOW = "2026-11-07";
const { weeklySchedule } = repositories;

beforeEach(() => {
  fixClock("2026-11-09T08:00:00+03:30");
  // The editor was opened from another page, to which a save returns.
  replaceProperty(window, "navigation", () => ({ canGoBack: true }));
  const back = vi.spyOn(history, "back").mockImplementation(() => {});
  onTestFinished(() => back.mockRestore());
});

async function openEditor(classroom: Classroom) {
  await seedSubjects(classroom.grade);
  render(<ScheduleEditPage />);
  await expect.element(page.getByRole("button", { name: "ذخیره برنامه" })).toBeVisible();
}

const lesson = (name: string) => page.getByRole("button", { name: new RegExp(`^${name}:`) });
const press = (name: string) => userEvent.click(page.getByRole("button", { name, exact: true }));
const switchWeeks = () => userEvent.click(page.getByRole("switch", { name: "برنامه‌ی من هفته‌درمیان است" }));

async function choose(place: string, subject: string) {
  await userEvent.click(lesson(place));
  await pick(subject);
}

async function pick(subject: string) {
  await userEvent.click(page.getByRole("dialog").getByRole("button", { name: new RegExp(`^${subject}`) }));
  await expect.element(page.getByRole("dialog")).not.toBeInTheDocument();
}

async function saveAndLeave() {
  await press("ذخیره برنامه");
  await until(() => expect(history.back).toHaveBeenCalled());
}

/** Lessons by week, such as {all: 25}. */
async function countStored({ id }: Classroom) {
  const counts: Record<string, number> = {};
  for (const { weekParity = "all" } of await weeklySchedule.getByClassroomId(id)) {
    counts[weekParity] = (counts[weekParity] ?? 0) + 1;
  }
  return counts;
}

async function presentWeek({ id }: Classroom) {
  return getCurrentWeekParity((await repositories.classroom.getById(id))?.rotationAnchor);
}

function place(
  classroom: Classroom,
  lessonOrder: number,
  fields: { dayOfWeek?: number; subjectId?: string; weekParity?: "odd" | "even" },
) {
  return weeklySchedule.create({
    classroomId: classroom.id,
    dayOfWeek: 1,
    lessonOrder,
    subjectId: "subj_g4_1",
    ...fields,
  });
}

test("a changed lesson shows at once, is stored by the save only, and the page is left", async () => {
  const classroom = await seedClassroom({ grade: 4 });
  await seedTimetable(classroom);
  await openEditor(classroom);
  await choose("شنبه، زنگ ۱", "هنر");
  await expect.element(lesson("شنبه، زنگ ۱")).toHaveAccessibleName("شنبه، زنگ ۱: هنر");
  expect(hasPendingWork()).toBe(true);
  const [first] = await weeklySchedule.getByDay(classroom.id, 1);
  expect(first?.subjectId).toBe("subj_g4_1");

  await saveAndLeave();
  expect(await weeklySchedule.getByDay(classroom.id, 1)).toMatchObject([
    { subjectId: "subj_g4_7" },
    {},
    {},
    {},
    {},
  ]);
  expect(await countStored(classroom)).toEqual({ all: 25 });
  expect(hasPendingWork()).toBe(false);
});

test.each([
  ["for every week", undefined, {}],
  ["of alternating weeks", EVEN_NOW, { weekParity: "even" } as const],
])(
  "lessons %s that another tab has stored meanwhile stay, except where this one set another",
  async (_, rotationAnchor, week) => {
    const classroom = await seedClassroom({ grade: 4, rotationAnchor });
    for (const lessonOrder of [1, 2, 3]) await place(classroom, lessonOrder, week);
    await openEditor(classroom);
    if (rotationAnchor) await userEvent.click(page.getByRole("button", { name: /هفته‌ی زوج/ }));
    await choose("شنبه، زنگ ۱", "هنر");
    for (const lessonOrder of [1, 2])
      await place(classroom, lessonOrder, { ...week, subjectId: "subj_g4_8" });
    await saveAndLeave();
    const stored = await weeklySchedule.getByDay(classroom.id, 1);
    expect(stored.map(({ subjectId }) => subjectId)).toEqual(["subj_g4_7", "subj_g4_8", "subj_g4_1"]);
  },
);

test.each([
  ["begun", undefined, EVEN_NOW, { odd: 2, even: 2 }],
  ["ceased", EVEN_NOW, undefined, { all: 2 }],
])("weeks that have %s to alternate in another tab meanwhile stay so", async (_, before, after, counts) => {
  const classroom = await seedClassroom({ grade: 4, rotationAnchor: before });
  await place(classroom, 2, {});
  await openEditor(classroom);
  await choose("شنبه، زنگ ۱", "هنر");
  await repositories.classroom.update({ id: classroom.id, rotationAnchor: after });
  await weeklySchedule.replaceSchedule(
    classroom.id,
    (after ? (["odd", "even"] as const) : [null]).map((weekParity) => ({
      classroomId: classroom.id,
      dayOfWeek: 1,
      lessonOrder: 2,
      subjectId: weekParity === "even" ? "subj_g4_8" : "subj_g4_1",
      weekParity,
    })),
  );
  await saveAndLeave();
  expect(await countStored(classroom)).toEqual(counts);
  const stored = await weeklySchedule.getByDay(classroom.id, 1);
  expect(stored.filter(({ subjectId }) => subjectId === "subj_g4_8")).toHaveLength(after ? 1 : 0);
  expect((await repositories.classroom.getById(classroom.id))?.rotationAnchor).toBe(after);
});

test("a lesson of a subject that the teacher doesn't teach keeps its name, but is not offered", async () => {
  const classroom = await seedClassroom({ grade: 4, mySubjectIds: ["subj_g4_1"] });
  await place(classroom, 1, { subjectId: "subj_g4_2" });
  await place(classroom, 2, { subjectId: "subj_gone" });
  await openEditor(classroom);
  await expect.element(lesson("شنبه، زنگ ۱")).toHaveAccessibleName("شنبه، زنگ ۱: ریاضی");
  await expect.element(lesson("شنبه، زنگ ۲")).toHaveAccessibleName("شنبه، زنگ ۲: درس نامشخص");
  await expect.element(lesson("شنبه، زنگ ۳")).toHaveAccessibleName("شنبه، زنگ ۳: هیچ‌کدام");
  await userEvent.click(lesson("شنبه، زنگ ۱"));
  const options = page.getByRole("dialog").getByRole("button");
  await expect.element(options.filter({ hasText: "فارسی" })).toBeVisible();
  expect(options.filter({ hasText: "ریاضی" }).elements()).toEqual([]);
});

test("the suggested timetable fills an empty class: both weeks, this one odd, stored in one step", async () => {
  const classroom = await seedClassroom({ grade: 4 });
  await openEditor(classroom);
  await press("برنامه‌ی پیشنهادی دورویک");
  await expect.element(page.getByText("برنامه‌ی پیشنهادی پایه‌ی ۴ گذاشته شود؟")).toBeVisible();
  await press("گذاشتن برنامه");
  await until(() => expect(history.back).toHaveBeenCalled());
  expect(await countStored(classroom)).toEqual({ odd: 24, even: 24 });
  expect(await presentWeek(classroom)).toBe("odd");
});

test("a suggestion of one week goes into both weeks of a class that alternates", async () => {
  const classroom = await seedClassroom({ grade: 2, rotationAnchor: EVEN_NOW });
  await place(classroom, 5, { dayOfWeek: 5 });
  await openEditor(classroom);
  await press("برنامه‌ی پیشنهادی دورویک");
  await expect.element(page.getByText("۲ زنگ فعلی با برنامه‌ی پیشنهادی جایگزین می‌شود.")).toBeVisible();
  await press("جایگزین می‌کنم");
  await until(() => expect(history.back).toHaveBeenCalled());
  expect(await countStored(classroom)).toEqual({ odd: 24, even: 24, all: 1 });
});

test("a grade without a complete suggestion says so and changes nothing", async () => {
  const classroom = await seedClassroom({ grade: 4 });
  await openEditor(classroom);
  await repositories.subject.delete("subj_g4_7");
  await press("برنامه‌ی پیشنهادی دورویک");
  await expect.element(page.getByRole("alert")).toHaveTextContent("برنامه‌ی پیشنهادی برای پایه‌ی ۴ موجود نیست");
});

test("switching off asks before the other week goes, and its undo leaves odd and even as they were", async () => {
  const classroom = await seedClassroom({ grade: 4, rotationAnchor: EVEN_NOW });
  await place(classroom, 1, { weekParity: "odd" });
  await place(classroom, 2, { weekParity: "even" });
  await openEditor(classroom);
  await switchWeeks();
  const question = page.getByRole("dialog", { name: "حذف برنامه‌ی هفته‌ی دیگر" });
  await expect.element(question).toHaveTextContent("برنامه‌ی هفته‌ی فرد حذف می‌شود");
  await press("انصراف");
  await expect.element(page.getByRole("switch")).toBeChecked();

  await switchWeeks();
  await press("ادامه می‌دهم");
  await expect.element(page.getByRole("switch")).not.toBeChecked();
  await press("برگرداندن");
  await expect.element(page.getByRole("switch")).toBeChecked();
  await expect.element(page.getByRole("button", { name: "برگرداندن" })).not.toBeInTheDocument();
  expect(await countStored(classroom)).toEqual({ odd: 1, even: 1 });
  expect(await presentWeek(classroom)).toBe("even");
  expect(history.back).not.toHaveBeenCalled();
});

test("one week is saved for every week, and the anchor goes with the other", async () => {
  const classroom = await seedClassroom({ grade: 4, rotationAnchor: ODD_NOW });
  await place(classroom, 1, { weekParity: "odd" });
  await openEditor(classroom);
  await switchWeeks();
  await saveAndLeave();
  expect(await countStored(classroom)).toEqual({ all: 1 });
  expect(await db.classrooms.get(classroom.id)).not.toHaveProperty("rotationAnchor");
});

test("switched off and on again, or left open over the weekend, an even week stays even", async () => {
  const classroom = await seedClassroom({ grade: 4, rotationAnchor: EVEN_NOW });
  await place(classroom, 1, {});
  await openEditor(classroom);
  await switchWeeks();
  await press("ادامه می‌دهم");
  await switchWeeks();
  fixClock("2026-11-14T08:00:00+03:30");
  await saveAndLeave();
  expect(await db.classrooms.get(classroom.id)).toHaveProperty("rotationAnchor", EVEN_NOW);
});

test("odd and even lessons of a class without an anchor are kept until the teacher agrees to drop them", async () => {
  const classroom = await seedClassroom({ grade: 4 });
  await place(classroom, 1, {});
  await place(classroom, 2, { weekParity: "odd" });
  await place(classroom, 3, { weekParity: "even" });
  await openEditor(classroom);
  await press("ذخیره برنامه");
  await press("انصراف");
  expect(await countStored(classroom)).toEqual({ all: 1, odd: 1, even: 1 });

  await press("ذخیره برنامه");
  await press("ادامه می‌دهم");
  await until(() => expect(history.back).toHaveBeenCalled());
  expect(await countStored(classroom)).toEqual({ all: 2 });
});

test("weeks that begin to alternate are odd and even like those of her other class", async () => {
  await seedClassroom({ rotationAnchor: EVEN_NOW });
  const classroom = await seedClassroom({ grade: 4 });
  await place(classroom, 1, {});
  await openEditor(classroom);
  await switchWeeks();
  await saveAndLeave();
  expect(await presentWeek(classroom)).toBe("even");
});

test("without an anchor a lone odd week becomes that of every week with the next save", async () => {
  const classroom = await seedClassroom({ grade: 3 });
  await place(classroom, 1, { weekParity: "odd" });
  await openEditor(classroom);
  await choose("شنبه، زنگ ۲", "علوم");
  await saveAndLeave();
  expect(await countStored(classroom)).toEqual({ all: 2 });
});

test("no lesson is stored unseen: a fifth one shows, and one beyond the grid passes through", async () => {
  const classroom = await seedClassroom({ grade: 4 });
  await place(classroom, 5, { dayOfWeek: 5 });
  const sixth = await place(classroom, 6, { weekParity: "odd" });
  await openEditor(classroom);
  await expect.element(lesson("چهارشنبه، زنگ ۵")).toBeVisible();
  await choose("شنبه، زنگ ۱", "هنر");
  await saveAndLeave();
  expect(await countStored(classroom)).toEqual({ all: 2, odd: 1 });
  expect(await db.weeklySchedules.get(sixth.id)).toEqual(sixth);
});

test("a timetable that could not be read can't be overwritten", async () => {
  await seedClassroom({ grade: 4 });
  vi.spyOn(weeklySchedule, "getByClassroomId").mockRejectedValueOnce(new Error("unreadable"));
  render(<ScheduleEditPage />);
  await expect.element(page.getByRole("alert")).toHaveTextContent("خطا در بارگذاری برنامه");
  await expect.element(page.getByRole("button", { name: "ذخیره برنامه" })).not.toBeInTheDocument();
});

test("a save that fails half-way stores nothing, keeps the page and can be repeated", async () => {
  const classroom = await seedClassroom({ grade: 4, rotationAnchor: ODD_NOW });
  await place(classroom, 1, { weekParity: "odd" });
  await openEditor(classroom);
  await switchWeeks();
  const update = vi.spyOn(repositories.classroom, "update").mockRejectedValueOnce(new Error("full"));
  await press("ذخیره برنامه");
  await expect.element(page.getByRole("alert")).toHaveTextContent("خطا در ذخیره برنامه");
  expect(await countStored(classroom)).toEqual({ odd: 1 });
  update.mockRestore();
  await saveAndLeave();
  expect(await countStored(classroom)).toEqual({ all: 1 });
});

test("a secondary class shows as many lessons as the teacher wants, and never fewer than are filled", async () => {
  const classroom = await seedClassroom({ grade: 8 });
  await place(classroom, 4, {});
  await openEditor(classroom);
  await expect.element(page.getByText("برنامه‌ی دبیر این کلاس")).toBeVisible();
  await expect.element(page.getByRole("button", { name: "زنگ کمتر" })).toBeDisabled();
  await press("زنگ بیشتر");
  await expect.element(lesson("چهارشنبه، زنگ ۵")).toBeVisible();
  await expect.element(page.getByRole("button", { name: "زنگ بیشتر" })).toBeDisabled();
  await expect.element(page.getByRole("button", { name: "برنامه‌ی پیشنهادی دورویک" })).not.toBeInTheDocument();
  await expect.element(page.getByText("هشدار تعداد جلسات هفتگی")).not.toBeInTheDocument();
});

test("warnings that come and go above leave the lessons under the thumb", async () => {
  const classroom = await seedClassroom({ grade: 4 });
  await place(classroom, 1, { subjectId: "subj_g4_8" });
  await openEditor(classroom);
  const second = page.getByRole("button", { name: /^شنبه، زنگ ۲:/, includeHidden: true });
  const measure = () => ({
    lesson: second.element().getBoundingClientRect().top,
    page: document.documentElement.scrollHeight,
  });
  window.scrollTo(0, 150);
  for (const subject of ["ورزش", "هیچ‌کدام"]) {
    await userEvent.click(second);
    const before = measure();
    await pick(subject);
    // A page scrolls by whole pixels.
    expect(Math.abs(measure().lesson - before.lesson)).toBeLessThan(1);
    expect(measure().page).not.toBe(before.page);
  }
});
