import { beforeEach, expect, test, vi } from "vitest";
import { loadRosterNames } from "@/ai/names/roster-names";
import { switchActiveClassroom } from "@/shell/classroom/active-classroom";
import type { Classroom, Student } from "@/store/core/records";
import { repositories } from "@/store/repositories/repositories";
import { homeTodayService } from "@/teaching/home/home-today-service";
import { fixClock } from "@/testing/clock";
import { freshDatabase } from "@/testing/database";
import { installServer } from "@/testing/fake-server";
import { seedClassroom, seedLessons, seedStudents, seedSubjects } from "@/testing/seed";
import { dailyBriefingFlow } from "./daily-briefing-flow";

freshDatabase();

const MONDAY = "2026-11-09";
let server: ReturnType<typeof installServer>;

beforeEach(() => {
  localStorage.clear();
  vi.spyOn(console, "warn").mockImplementation(() => undefined);
  fixClock(`${MONDAY}T08:00:00+03:30`);
  server = installServer();
});

const reply = (briefing: object) =>
  server.answer("POST /ai/generate", () => ({ text: JSON.stringify(briefing) }));
const prompts = () => server.bodiesOf("POST /ai/generate").map(({ prompt }) => prompt as string);

async function seedClass(name = "پنجم الف"): Promise<{ classroom: Classroom; students: Student[] }> {
  const classroom = await seedClassroom({ name, grade: 5 });
  await repositories.appSettings.patch({ aiSensitiveDataConsent: true });
  await seedSubjects(5);
  await seedLessons(classroom, [{ dayOfWeek: 3, lessonOrder: 1, subjectId: "subj_g5_2" }]);
  return { classroom, students: await seedStudents(classroom, 2, { firstName: "پریسا" }) };
}

async function open(isCancelled = () => false) {
  const { displayDate, ...today } = await homeTodayService.getTodayData();
  return dailyBriefingFlow.open({ ...today, teacherName: "خانم $1", todayDate: displayDate }, isCancelled);
}

test("a day costs one request, however often and at once the page is opened", async () => {
  const { classroom, students } = await seedClass();
  const homework = { classroomId: classroom.id, subjectId: "subj_g5_1", dateAssigned: "2026-11-07" };
  await repositories.homework.create({ ...homework, title: "امروز", dueDate: MONDAY });
  await repositories.homework.create({ ...homework, title: "فردا", dueDate: "2026-11-10" });
  await repositories.classroomQuestion.create({
    classroomId: classroom.id,
    studentId: students[0]?.id ?? "",
    subjectId: "subj_g5_2",
    date: MONDAY,
    performanceLevel: "needsEffort",
  });
  reply({
    greeting: "سلام {{name}}! کامران منتظر است.",
    points: ["یک", "", "دو", "سه", "چهار", "پنج"],
    focus: "پریسا کمک می‌خواهد.",
  });
  const briefing = {
    greeting: "سلام خانم $1!",
    points: ["یک", "دو", "سه", "چهار"],
    focus: "پریسا کمک می‌خواهد.",
  };
  const ready = { state: "ready", briefing };
  expect(await Promise.all([open(), open()])).toEqual([ready, ready]);
  expect(await open()).toEqual(ready);
  expect(prompts()).toHaveLength(1);
  expect(prompts()[0]).toContain("1 تکلیف امروز موعد تحویل دارند");
  expect(prompts()[0]).toContain("نیاز به توجه بیشتر داشته‌اند: پریسا");

  await seedClass("پنجم ب");
  reply({ greeting: "سلام به کلاس ب", points: [] });
  expect(await open()).toEqual({ state: "ready", briefing: { greeting: "سلام به کلاس ب", points: [] } });
  await switchActiveClassroom(classroom.id);
  expect(await open()).toEqual(ready);
  expect(prompts()).toHaveLength(2);
  fixClock("2026-11-16T08:00:00+03:30");
  await open();
  expect(prompts()).toHaveLength(3);
});

test("a switch of class while the model writes doesn't let it name the other class's students", async () => {
  await seedClass();
  const sentence = "پریسا کمک می‌خواهد.";
  server.answer("POST /ai/generate", async () => {
    await seedStudents(await seedClassroom({ name: "پنجم ب" }), 1, { firstName: "کامران" });
    await loadRosterNames();
    return { text: JSON.stringify({ greeting: "سلام!", points: ["کامران غایب است.", sentence] }) };
  });
  expect(await open()).toEqual({ state: "ready", briefing: { greeting: "سلام!", points: [sentence] } });
});

test("a showing that went away sends nothing, and the next one asks in its place", async () => {
  await seedClass();
  reply({ greeting: "سلام", points: [] });
  let isGone = false;
  const gone = open(() => isGone);
  isGone = true;
  expect(await gone).toEqual({ state: "aborted" });
  expect(prompts()).toEqual([]);
  expect(await open()).toMatchObject({ state: "ready" });
});

test("once the quota is used up nothing is asked until tomorrow", async () => {
  await seedClass();
  server.refuse("POST /ai/generate", 429, { code: "quota_exceeded" });
  expect(await open()).toEqual({ state: "error", error: "quota_exceeded" });
  expect(await open()).toEqual({ state: "silent" });
  expect(prompts()).toHaveLength(1);
});

test("a focus alone is no briefing, and a failure isn't kept", async () => {
  await seedClass();
  reply({ focus: "توجه" });
  expect(await open()).toEqual({ state: "error", error: "parse_error" });
  reply({ greeting: "سلام" });
  expect(await open()).toMatchObject({ state: "ready" });
});

test("a classroom without students gets a fixed text and no request", async () => {
  const classroom = await seedClassroom({ grade: 5 });
  await seedSubjects(5);
  await seedLessons(classroom, [{ dayOfWeek: 3, lessonOrder: 1, subjectId: "subj_g5_2" }]);
  expect(await open()).toMatchObject({
    briefing: { greeting: "خانم $1 عزیز، این کلاس هنوز دانش‌آموزی ندارد." },
  });
  expect(prompts()).toEqual([]);
  expect(localStorage.getItem("ai_daily_briefing")).toBeNull();
});

test("a text of an early version is read line by line", async () => {
  await seedClass();
  localStorage.setItem("ai_daily_briefing_date", MONDAY);
  localStorage.setItem("ai_daily_briefing", "سلام\n\n- یک\n• دو\n* سه\nچهار");
  expect(await open()).toEqual({
    state: "ready",
    briefing: { greeting: "سلام", points: ["یک", "دو", "سه"] },
  });
});
