import { beforeEach, expect, test, vi } from "vitest";
import { page } from "vitest/browser";
import { repositories } from "@/store/repositories/repositories";
import { fixClock } from "@/testing/clock";
import { freshDatabase } from "@/testing/database";
import { render } from "@/testing/render";
import { seedClassroom, seedLessons, seedSubjects, seedTimetable } from "@/testing/seed";
import { SchedulePage } from "./schedule-page";
import { useScopeChoice } from "./schedule-scope-tabs";

freshDatabase();
beforeEach(() => {
  useScopeChoice.setState({}, true);
  fixClock("2026-11-13T10:00:00+03:30");
});

const tab = (name: string) => page.getByRole("tab", { name });
const heading = (name: string) => page.getByRole("heading", { name, exact: true });
const dayCard = async (name: string) => {
  await expect.element(heading(name)).toBeVisible();
  return page.elementLocator(heading(name).element().closest("section") ?? document.body);
};
const CLASS_WEEK = "برنامه هفتگی";
const ALL_WEEK = "برنامه‌ی هفتگی من";

test.each([
  { name: "one classroom", grades: [8], tabs: 0, first: CLASS_WEEK },
  { name: "one and an archived one", grades: [8], archived: 8, tabs: 0, first: CLASS_WEEK },
  { name: "two primary ones", grades: [4, 5], tabs: 2, first: CLASS_WEEK },
  { name: "one of two secondary", grades: [5, 7], tabs: 2, first: ALL_WEEK },
])("a teacher of $name begins with her week", async ({ grades, archived, tabs, first }) => {
  for (const grade of grades) await seedClassroom({ grade });
  if (archived) await seedClassroom({ grade: archived, archivedAt: "2026-06-01", isActive: false });
  render(<SchedulePage />);
  await expect.element(heading(first)).toBeVisible();
  expect(page.getByRole("tab").elements()).toHaveLength(tabs);
});

test("the chosen tab is still chosen when she comes back", async () => {
  await seedClassroom({ grade: 4 });
  await seedClassroom({ grade: 5 });
  const { rerender } = render(<SchedulePage />);
  await tab("همه‌ی کلاس‌ها").click();
  await expect.element(heading(ALL_WEEK)).toBeVisible();
  rerender(null);
  rerender(<SchedulePage />);
  await expect.element(heading(ALL_WEEK)).toBeVisible();
  await expect.element(tab("همه‌ی کلاس‌ها")).toHaveAttribute("aria-selected", "true");
});

test("on a phone today's lessons are in view, unless she is at the tabs", async () => {
  fixClock("2026-11-11T08:00:00+03:30");
  for (const grade of [7, 8]) await seedTimetable(await seedClassroom({ grade }));
  render(<SchedulePage />);
  await expect.element(heading("چهارشنبه")).toBeInViewport();
  await expect.element(tab("این کلاس")).not.toBeInViewport();
  await tab("این کلاس").click();
  await expect.element(heading(CLASS_WEEK)).toBeVisible();
  await tab("همه‌ی کلاس‌ها").click();
  await expect.element(heading("چهارشنبه")).toBeVisible();
  await expect.element(tab("همه‌ی کلاس‌ها")).toBeInViewport();
});

test("both weeks stand in one, and which is this one follows the day", async () => {
  const classroom = await seedClassroom({ rotationAnchor: "2026-11-07" });
  await seedSubjects(5);
  await seedLessons(classroom, [
    { dayOfWeek: 1, lessonOrder: 1, subjectId: "subj_g5_6" },
    { dayOfWeek: 1, lessonOrder: 3, subjectId: "subj_g5_3", weekParity: "odd" },
    { dayOfWeek: 1, lessonOrder: 3, subjectId: "subj_g5_7", weekParity: "even" },
    { dayOfWeek: 2, lessonOrder: 1, subjectId: "subj_g5_3", weekParity: "even" },
  ]);
  render(<SchedulePage />);
  const saturday = await dayCard("شنبه");
  const lessons = saturday.getByRole("listitem");
  await expect.element(lessons.nth(0)).toHaveTextContent(/^مطالعات$/);
  await expect.element(lessons.nth(1)).toHaveTextContent(/^علوم \/ هنر$/);
  await expect.element((await dayCard("یکشنبه")).getByRole("listitem")).toHaveTextContent(/^— \/ علوم$/);
  await expect.element(await dayCard("دوشنبه")).toHaveTextContent("بدون درس");

  const weightOf = (name: string) =>
    getComputedStyle(saturday.getByText(name, { exact: true }).element()).fontWeight;
  await expect.element(page.getByText("این هفته: فرد")).toBeVisible();
  expect([weightOf("علوم"), weightOf("هنر")]).toEqual(["600", "400"]);
  fixClock("2026-11-14T07:00:00+03:30");
  window.dispatchEvent(new Event("focus"));
  await expect.element(page.getByText("این هفته: زوج")).toBeVisible();
  expect([weightOf("علوم"), weightOf("هنر")]).toEqual(["400", "600"]);
});

test("without alternating weeks nothing speaks of them, and a change elsewhere shows at once", async () => {
  const classroom = await seedClassroom({ rotationAnchor: "2026-11-07" });
  await seedTimetable(classroom);
  render(<SchedulePage />);
  await expect.element((await dayCard("شنبه")).getByRole("listitem").nth(4)).toHaveTextContent("هدیه");
  expect(page.getByText(/هفته‌ی دیگر|این هفته/).elements()).toEqual([]);
  await expect.element(page.getByText("هنوز ثبت نشده").first()).toBeVisible();

  await repositories.weeklySchedule.replaceSchedule(classroom.id, []);
  await expect.element(heading("برنامه‌ای تنظیم نشده")).toBeVisible();
  await expect.element(page.getByRole("link", { name: "ویرایش" })).toHaveAttribute("href", "/schedule/edit");
  expect(page.getByRole("button", { name: "دانلود" }).elements()).toEqual([]);
});

test("a subject whose progress has a status of a newer version is listed like the others", async () => {
  const classroom = await seedClassroom();
  await seedTimetable(classroom);
  const progress = { classroomId: classroom.id, subjectId: "subj_g5_1", completedTopics: 3, targetTopics: 4 };
  await repositories.teachingProgress.create({ ...progress, status: "paused" as never });
  render(<SchedulePage />);
  await expect.element(page.getByText("۳ از ۴ مبحث")).toBeVisible();
});

test("a failed read is no empty timetable", async () => {
  await seedTimetable(await seedClassroom());
  vi.spyOn(repositories.weeklySchedule, "getByClassroomId").mockRejectedValue(new Error("broken"));
  render(<SchedulePage />);
  await expect.element(page.getByRole("alert")).toHaveTextContent("خطا در بارگذاری برنامه");
  expect(page.getByText("برنامه‌ای تنظیم نشده").elements()).toEqual([]);
  vi.restoreAllMocks();
});
