import { expect, test } from "vitest";
import { db } from "@/store/core/db";
import { repositories } from "@/store/repositories/repositories";
import { freshDatabase } from "@/testing/database";
import { seedClassroom, seedLessons, seedSubjects } from "@/testing/seed";
import type { SlotEdit } from "@/timetable/model/slot-edit";
import { loadTeacherWeekData } from "@/timetable/model/teacher-week-data";
import { removeLesson, saveLesson } from "./save-lesson";

freshDatabase();

const MATH = "subj_g7_2";
const ART = "subj_g7_7";
const SCIENCE = "subj_g7_3";
type Held = [subjectId: string, week?: "odd" | "even"][];
interface Case {
  name: string;
  stored: Held;
  opened: number;
  subject: string;
  weeks: SlotEdit["weeks"];
  left: Held;
}

test.each<Case>([
  {
    name: "narrowed to the odd weeks",
    stored: [[MATH]],
    opened: 0,
    subject: MATH,
    weeks: "odd",
    left: [[MATH, "odd"]],
  },
  {
    name: "moved to the other week",
    stored: [[MATH, "odd"]],
    opened: 0,
    subject: MATH,
    weeks: "even",
    left: [[MATH, "even"]],
  },
  {
    name: "widened over the other week's lesson",
    stored: [
      [MATH, "odd"],
      [ART, "even"],
    ],
    opened: 0,
    subject: MATH,
    weeks: "every",
    left: [[MATH]],
  },
  {
    name: "given way to another subject in one week",
    stored: [[MATH]],
    opened: 0,
    subject: ART,
    weeks: "odd",
    left: [
      [ART, "odd"],
      [MATH, "even"],
    ],
  },
])("a lesson is $name", async ({ stored, opened, subject, weeks, left }) => {
  const lesson = await storeAndOpen(stored, opened);
  await saveLesson(lesson, subject, weeks);
  expect(await heldBy(lesson.classroomId)).toEqual(left);
});

test("a lesson that another tab has put in its place stays", async () => {
  const lesson = await storeAndOpen([[MATH]], 0);
  await repositories.weeklySchedule.replaceSchedule(lesson.classroomId, [
    { ...lesson, weekParity: "odd" },
    { ...lesson, subjectId: ART, weekParity: "even" },
  ]);
  await saveLesson(lesson, MATH, "odd");
  expect(await heldBy(lesson.classroomId)).toEqual([
    [MATH, "odd"],
    [ART, "even"],
  ]);
  await removeLesson(lesson);
  expect(await heldBy(lesson.classroomId)).toEqual([[ART, "even"]]);
});

test("a lesson goes also where two devices have left it under those of single weeks", async () => {
  const lesson = await storeAndOpen([[MATH], [ART, "odd"], [SCIENCE, "even"]], 0);
  await removeLesson(lesson);
  expect(await heldBy(lesson.classroomId)).toEqual([
    [ART, "odd"],
    [SCIENCE, "even"],
  ]);
});

/** Stores the lessons of one place of the timetable and gives one of them as the page shows it. */
async function storeAndOpen(stored: Held, opened: number) {
  const classroom = await seedClassroom({ grade: 7, rotationAnchor: "2026-09-19" });
  await seedSubjects(7);
  const lessons = stored.map(([subjectId, week]) => ({
    dayOfWeek: 1,
    lessonOrder: 2,
    subjectId,
    ...(week && { weekParity: week }),
  }));
  const rows = await seedLessons(classroom, lessons);
  const { week } = await loadTeacherWeekData();
  const entries = week.days.flatMap((day) => day.cells).flatMap((cell) => cell.entries);
  const entry = entries.find(({ scheduleId }) => scheduleId === rows[opened]?.id);
  if (!entry) throw new Error("The lesson is not in the week.");
  return entry;
}

async function heldBy(classroomId: string) {
  const rows = await db.weeklySchedules.where("classroomId").equals(classroomId).toArray();
  return rows
    .filter((row) => !row.deletedAt)
    .sort((a, b) => (b.weekParity ?? "").localeCompare(a.weekParity ?? ""))
    .map((row) => (row.weekParity ? [row.subjectId, row.weekParity] : [row.subjectId]));
}
