import { beforeEach, expect, test, vi } from "vitest";
import { page } from "vitest/browser";
import { lessonTodayService } from "@/lessons/lesson-today-service";
import { teachingService } from "@/lessons/teaching-service";
import { sha256 } from "@/platform/sha256";
import type { Classroom } from "@/store/core/records";
import { repositories } from "@/store/repositories/repositories";
import { fixClock } from "@/testing/clock";
import { freshDatabase } from "@/testing/database";
import { setOnline } from "@/testing/fake-browser";
import { installServer } from "@/testing/fake-server";
import { render } from "@/testing/render";
import { seedAttendance, seedClassroom, seedLessons, seedStudents, seedSubjects } from "@/testing/seed";
import { seedTopics } from "@/testing/seed-topics";
import { until } from "@/testing/until";
import { HomePage } from "./home-page";

freshDatabase();

const MONDAY = "2026-11-09";
const at = (day: string) => fixClock(`${day}T08:00:00+03:30`);
const text = (words: string | RegExp) => page.getByText(words, { exact: true });
const link = (name: string) => page.getByRole("link", { name, exact: true });
const FIGURES = ["درس امروز", "تدریس شده", "غایب", "حضور غیاب"];
const figure = (label: string) => page.getByRole("definition").nth(FIGURES.indexOf(label));

let server: ReturnType<typeof installServer>;

beforeEach(() => {
  at(MONDAY);
  // The page asks it for the topics once it is idle.
  server = installServer();
});

/** Persian on Mondays, mathematics on Tuesdays. */
async function seedClass(fields: Partial<Classroom> = {}): Promise<Classroom> {
  const classroom = await seedClassroom({ grade: 5, ...fields });
  await seedSubjects(5);
  // A registration that the page before has begun ends in vain: its settings are gone.
  await repositories.appSettings.patch({ deviceToken: "token-1" });
  await seedLessons(classroom, [
    { dayOfWeek: 3, lessonOrder: 1, subjectId: "subj_g5_1" },
    { dayOfWeek: 4, lessonOrder: 1, subjectId: "subj_g5_2" },
  ]);
  return classroom;
}

test("the page follows attendance and lessons, and turns to the next day once all is taught", async () => {
  const classroom = await seedClass();
  await seedTopics(5, "subj_g5_2", [
    { topic: "کسر", teacherMaterials: ["تخته"], studentMaterials: ["مداد"] },
  ]);
  const students = await seedStudents(classroom, 2);
  render(<HomePage />);
  await expect.element(figure("حضور غیاب")).toHaveTextContent("—");
  await expect.element(link("تدریس و درس‌های امروز")).toBeVisible();

  await seedAttendance(students, [MONDAY], [students[0]?.id ?? ""]);
  await expect.element(figure("غایب")).toHaveTextContent("۱");
  await expect.element(figure("حضور غیاب")).toHaveTextContent("✓");

  const lesson = { classroomId: classroom.id, subjectId: "subj_g5_1", lessonContentIds: [] };
  await teachingService.recordLesson(lesson);
  await expect.element(figure("تدریس شده")).toHaveTextContent("۱");
  await expect.element(link("مشاهده برنامه‌ی فردا")).toBeVisible();
  await expect.element(text("۱ جلسه · ۲ وسیله")).toBeVisible();
  await expect.element(link("تدریس و درس‌های امروز")).not.toBeInTheDocument();

  await teachingService.undoLastRecord(classroom.id, "subj_g5_1");
  await expect.element(link("تدریس و درس‌های امروز")).toBeVisible();
});

test("on a new phone the topics come before a page needs them", async () => {
  const topic = { id: "t1", topic: "کسر", grade: 5, subjectId: "subj_g5_2", section: 1, planOrder: 1 };
  const file = JSON.stringify({
    grade: 5,
    topics: [{ ...topic, chapterNumber: 1, pageStart: 1, pageEnd: 2 }],
  });
  const index = {
    url: URL.createObjectURL(new Blob([file])),
    checksum: await sha256(new TextEncoder().encode(file)),
  };
  server.answer("GET /content/manifest", () => ({ packages: [], index }));
  await seedClass();
  render(<HomePage />);
  await expect.poll(() => teachingService.getAvailableChapters(5, "subj_g5_2")).toEqual([1]);
});

test("a day closed for one class goes on for the other", async () => {
  const closed = await seedClass();
  await lessonTodayService.markDayEnded(MONDAY, closed.id);
  await seedClass({ name: "پنجم ب" });
  render(<HomePage />);
  await expect.element(link("تدریس و درس‌های امروز")).toBeVisible();
});

test("where nothing is known of the next school day, the way to today's lessons stays", async () => {
  const classroom = await seedClassroom({ grade: 5 });
  await seedSubjects(5);
  await seedLessons(classroom, [{ dayOfWeek: 3, lessonOrder: 1, subjectId: "subj_g5_1" }]);
  await lessonTodayService.markDayEnded(MONDAY, classroom.id);
  render(<HomePage />);
  await expect.element(text("امروز")).toBeVisible();
  await expect.poll(() => document.querySelectorAll(".skeleton").length).toBe(0);
  await expect.element(link("تدریس و درس‌های امروز")).toBeVisible();
});

test("a day off says so, shows no counts and looks ahead", async () => {
  at("2026-11-13");
  await seedClass();
  await repositories.teacher.create({ fullName: "مریم نادری" });
  render(<HomePage />);
  await expect.element(text("صبح بخیر، مریم نادری")).toBeVisible();
  await expect.element(text("امروز کلاس نداری")).toBeVisible();
  await expect.element(text("درس امروز")).not.toBeInTheDocument();
});

test("a class without a timetable is led to it", async () => {
  await seedClassroom();
  render(<HomePage />);
  await expect.element(text("برنامه‌ای برای امروز ثبت نشده")).toBeVisible();
  await expect.element(link("تنظیم برنامه هفتگی ←")).toHaveAttribute("href", "/schedule");
});

test("an archived class can be read, but offers no records", async () => {
  await seedClass({ archivedAt: "2026-07-01T06:00:00.000Z" });
  render(<HomePage />);
  await expect.element(text(/^«این کلاس بایگانی است/)).toBeVisible();
  await expect.element(figure("درس امروز")).toHaveTextContent("۱");
  await expect.element(page.getByRole("button", { name: "ثبت رفتار" })).not.toBeInTheDocument();
});

test("a class without pupils is led to them without a network too", async () => {
  localStorage.clear();
  setOnline(false);
  await seedClass();
  render(<HomePage />);
  await page.getByRole("button", { name: "خلاصه هوشمند امروز" }).click();
  await expect.element(text(/^دانش‌آموزان را ثبت کن/)).toBeVisible();
});

test("the way to the model's consent stands there with the page, until she has given it", async () => {
  localStorage.clear();
  await seedStudents(await seedClass(), 1);
  render(<HomePage />);
  const hint = text("خلاصه‌ی هوشمند روزانه را از تنظیمات ← هوش مصنوعی روشن کن");
  await expect.element(link("تدریس و درس‌های امروز")).toBeVisible();
  expect(hint.query()).not.toBeNull();
  await repositories.appSettings.patch({ aiSensitiveDataConsent: true });
  await expect.element(hint).not.toBeInTheDocument();
});

test("neither the look at the day nor its failure moves the page under a thumb", async () => {
  localStorage.clear();
  vi.spyOn(console, "warn").mockImplementation(() => undefined);
  let refuse = () => {};
  server.answer(
    "POST /ai/generate",
    () => new Promise<object>((_, reject) => (refuse = () => reject(new TypeError("Failed to fetch")))),
  );
  await seedStudents(await seedClass(), 1);
  await repositories.appSettings.patch({ aiSensitiveDataConsent: true });
  render(<HomePage />);
  const lead = link("تدریس و درس‌های امروز");
  await expect.element(lead).toBeVisible();
  const top = () => lead.element().getBoundingClientRect().top;
  const before = top();
  const waiting = text("آماده سازی خلاصه امروز...");
  await expect.element(waiting).toBeVisible();
  expect(top()).toBe(before);
  await until(() => expect(server.bodiesOf("POST /ai/generate")).toHaveLength(1));
  refuse();
  await expect.element(waiting).not.toBeInTheDocument();
  expect(top()).toBe(before);
});
