import { expect, test } from "vitest";
import { db } from "@/store/core/db";
import type { PerformanceLevel, StudentNoteType } from "@/store/core/records";
import { repositories } from "@/store/repositories/repositories";
import { freshDatabase } from "@/testing/database";
import { seedAttendance, seedClassroom, seedLessons, seedStudents, seedSubjects } from "@/testing/seed";
import { loadTeacherReport } from "./load-teacher-report";

freshDatabase();

/** Aban 1405 runs from Friday, 23 October, to Saturday, 21 November 2026. */
const ABAN = "1405-08";
const AFTERWARDS = "2026-12-01";

async function seedClass(count: number, fields: Parameters<typeof seedClassroom>[0] = {}) {
  const classroom = await seedClassroom(fields);
  const subjects = await seedSubjects(classroom.grade);
  const students = await seedStudents(classroom, count);
  const at = (index: number) => students[index]?.id ?? "";
  const subject = (index: number) => subjects[index]?.id ?? "";
  const question = (
    student: number,
    performanceLevel: PerformanceLevel,
    date = "2026-11-02",
    score?: number,
  ) =>
    repositories.classroomQuestion.create({
      classroomId: classroom.id,
      studentId: at(student),
      subjectId: subject(0),
      date,
      performanceLevel,
      ...(score !== undefined && { score }),
    });
  const note = (student: number, type: StudentNoteType, title: string, date = "2026-11-02T08:00:00.000Z") =>
    repositories.studentNote.create({ studentId: at(student), type, title, content: "", date });
  const lesson = (index: number, date: string, lessonContentIds: string[] = []) =>
    repositories.lessonRecord.create({
      classroomId: classroom.id,
      subjectId: subject(index),
      date,
      lessonContentIds,
      completed: true,
    });
  return { classroom, students, at, subject, question, note, lesson };
}

test("a subject recorded on a day has held the periods of that day, with one record or many", async () => {
  const { classroom, subject, lesson } = await seedClass(1);
  await seedLessons(
    classroom,
    [1, 2, 3].map((lessonOrder) => ({
      dayOfWeek: 1,
      lessonOrder,
      subjectId: subject(lessonOrder < 3 ? 0 : 1),
    })),
  );
  for (const date of ["2026-10-24", "2026-10-31"]) await lesson(0, date, [date]);
  await lesson(1, "2026-10-24", ["a"]);
  await lesson(1, "2026-10-24", ["b"]);
  // A Friday.
  for (const id of ["c", "d", "e"]) await lesson(1, "2026-10-30", [id]);

  const { teaching, monthData } = await loadTeacherReport(classroom.id, ABAN, "2026-11-01");
  expect(teaching.subjects.map((row) => [row.name, row.recorded, row.planned, row.topics])).toEqual([
    ["فارسی", 4, 4, 2],
    ["ریاضی", 2, 2, 5],
  ]);
  expect([teaching.recorded, teaching.planned]).toEqual([6, 6]);
  expect(monthData.lessonsBySubject.map(({ count }) => count).sort()).toEqual([2, 4]);
});

test("periods are planned on school days up to today, odd and even weeks apart", async () => {
  const { classroom, subject, lesson } = await seedClass(1, { rotationAnchor: "2026-10-24" });
  await seedLessons(classroom, [
    { dayOfWeek: 1, lessonOrder: 1, subjectId: subject(0), weekParity: "odd" },
    { dayOfWeek: 1, lessonOrder: 1, subjectId: subject(1), weekParity: "even" },
    { dayOfWeek: 3, lessonOrder: 1, subjectId: subject(2) },
  ]);
  await lesson(0, "2026-10-24", ["a", "b"]);
  await lesson(0, "2026-11-07", ["b"]);
  // Written down for a day to come: it counts, but no plan is held against it.
  await lesson(1, "2026-11-17");

  const { teaching, partial, through } = await loadTeacherReport(classroom.id, ABAN, "2026-11-10");
  expect([partial, through]).toEqual([true, "2026-11-10"]);
  expect(teaching.subjects.map((row) => [row.name, row.recorded, row.planned, row.topics])).toEqual([
    ["فارسی", 2, 2, 2],
    ["ریاضی", 1, 1, 0],
    ["علوم", 0, 3, 0],
  ]);
  expect([teaching.recorded, teaching.planned, teaching.topics]).toEqual([3, 6, 2]);

  const future = await loadTeacherReport(classroom.id, ABAN, "2026-10-01");
  expect(future).toMatchObject({ future: true, partial: false, through: "2026-11-21" });
  expect(future.teaching.planned).toBe(0);
  expect(future.attendance.weeks).toEqual([]);
  expect(future.activity).toEqual({ activeDays: 0, schoolDays: 0, longestStreak: 0 });
});

test("a subject whose progress has a status of a newer version counts as not measured", async () => {
  const { classroom, subject } = await seedClass(1);
  for (const [place, status] of ["behind", "paused"].entries()) {
    const progress = {
      classroomId: classroom.id,
      subjectId: subject(place),
      completedTopics: 3,
      targetTopics: 4,
    };
    await repositories.teachingProgress.create({ ...progress, status: status as never });
  }
  const { teaching } = await loadTeacherReport(classroom.id, ABAN, AFTERWARDS);
  expect(teaching.subjects.map(({ pacing }) => pacing?.status)).toEqual(["behind", undefined]);
});

test("once the grade is corrected, no subject of the former one is behind", async () => {
  const { classroom, subject } = await seedClass(1, { grade: 5 });
  const [former] = await seedSubjects(4);
  for (const subjectId of [subject(0), former?.id ?? ""]) {
    const progress = { classroomId: classroom.id, subjectId, completedTopics: 3, targetTopics: 4 };
    await repositories.teachingProgress.create({ ...progress, status: "behind" });
  }
  const { teaching } = await loadTeacherReport(classroom.id, ABAN, AFTERWARDS);
  expect(teaching.pacing.behind).toBe(1);
});

test("who comes late is there, a day's rate is rounded before it counts as low, and who has left the class is not counted", async () => {
  const { classroom, students, at } = await seedClass(27);
  const absent = (count: number) => students.slice(0, count).map(({ id }) => id);
  await seedAttendance(students, ["2026-10-24"], absent(4));
  const sheet = await seedAttendance(students, ["2026-11-01"], absent(5));
  await db.attendance.update(sheet.at(-1)?.id ?? "", { status: "late" });
  await seedAttendance([{ id: "gone", classroomId: classroom.id }], ["2026-11-02"]);
  const { attendance, studentCount, monthData } = await loadTeacherReport(classroom.id, ABAN, AFTERWARDS);
  expect(studentCount).toBe(27);
  expect(attendance).toMatchObject({ days: 2, present: 44, absent: 9, late: 1, rate: 83 });
  expect(attendance.lowDays).toEqual([{ date: "2026-11-01", rate: 81 }]);
  expect(attendance.weeks.map(({ rate, absent: count }) => [rate, count])).toEqual([
    [85, 4],
    [81, 5],
    [null, 0],
    [null, 0],
    [null, 0],
  ]);
  expect(monthData.weeks).toEqual([
    { positive: 0, negative: 0, absent: 4 },
    { positive: 0, negative: 0, absent: 5 },
  ]);

  await db.students.update(at(0), { deletedAt: "2026-11-20T00:00:00.000Z" });
  expect((await loadTeacherReport(classroom.id, ABAN, AFTERWARDS)).attendance.absent).toBe(7);
});

test("a weekend doesn't break a run of days, an idle school day does", async () => {
  const { classroom, students } = await seedClass(1);
  // Wednesday, then Saturday and Sunday; nothing on Monday; Tuesday.
  await seedAttendance(students, ["2026-11-04", "2026-11-07", "2026-11-08", "2026-11-10"]);
  await repositories.dailyNote.upsert(classroom.id, "2026-11-09", " ");
  const { activity, notes } = await loadTeacherReport(classroom.id, ABAN, AFTERWARDS);
  expect(activity).toMatchObject({ activeDays: 4, longestStreak: 3 });
  expect(notes.daily).toBe(0);
});

test("questions and behaviour tell who needs attention, exam results don't", async () => {
  const { classroom, at, subject, question, note } = await seedClass(3);
  await question(0, "needsEffort");
  await question(1, "needsEffort");
  await note(1, "negative", "بی‌نظمی");
  await note(1, "negative", "بی‌نظمی.", "2026-11-03T08:00:00.000Z");
  await note(0, "negative", "بی‌نظمی");
  await note(2, "positive", "بی‌نظمی");
  await note(2, "positive", "");
  // Midnight has passed here, but not in UTC: this one belongs to the first of Azar.
  await note(0, "negative", "تأخیر", "2026-11-21T20:50:00.000Z");
  const exam = await repositories.exam.create({
    classroomId: classroom.id,
    subjectId: subject(1),
    date: "2026-11-02",
  });
  await repositories.examResult.create({ examId: exam.id, studentId: at(0), level: "needsEffort" });

  const { attention, notes, assessment, monthData } = await loadTeacherReport(classroom.id, ABAN, AFTERWARDS);
  expect(attention).toEqual({ count: 1, studentIds: [at(1)] });
  expect(notes).toMatchObject({ positive: 2, negative: 3, general: 0 });
  expect(notes.topTitles).toEqual([
    { title: "بی‌نظمی", positive: false, count: 3 },
    { title: "بی‌نظمی", positive: true, count: 1 },
  ]);
  expect(assessment).toMatchObject({ questions: 2, exams: 1, examResults: 1, levels: { needsEffort: 3 } });
  expect(monthData.exams).toEqual([{ subject: "ریاضی", title: "آزمون", levels: ["needsEffort"] }]);
});

test("only a class marked out of 20 has scores", async () => {
  const secondary = await seedClass(1, { grade: 7 });
  await secondary.question(0, "veryGood", "2026-11-02", 18.25);
  await secondary.question(0, "good");
  const scored = await loadTeacherReport(secondary.classroom.id, ABAN, AFTERWARDS);
  expect(scored.assessment.scores).toEqual({
    stats: { count: 1, average: 18.25, min: 18.25, max: 18.25 },
    histogram: [0, 0, 0, 0, 1, 0],
    unscored: 1,
  });
  expect(scored.monthData.questionsBySubject[0]?.scores?.sort()).toEqual([18.25, null]);

  const primary = await seedClass(1, { grade: 5 });
  await primary.question(0, "veryGood", "2026-11-02", 18.25);
  const plain = await loadTeacherReport(primary.classroom.id, ABAN, AFTERWARDS);
  expect(plain.assessment).not.toHaveProperty("scores");
  expect(plain.teaching.planned).toBeNull();
});
