/*
 * Checks that a student's records can be counted and moved to another student's row.
 * `recordHistory` fills the tables so that some records can move and others meet one the target
 * already has. The tests then follow the move itself, the counting without a student row, the
 * refused moves and the undoing of a move by an outer transaction. They share the classroom and
 * three students, which are seeded anew before each test.
 */
import { beforeEach, expect, test } from "vitest";
import { db } from "@/store/core/db";
import type { Classroom, Student } from "@/store/core/records";
import { ReadOnlyModeError, setReadOnlyMode } from "@/store/core/write-guards";
import { freshDatabase } from "@/testing/database";
import { seedClassroom, seedStudents } from "@/testing/seed";
import { repositories } from "./repositories";

freshDatabase();
const {
  attendance,
  examResult,
  classroomQuestion,
  studentNote,
  parentMessage,
  parentMeeting,
  homework,
  aiResult,
  studentHistory,
} = repositories;

let classroom: Classroom;
let from: Student;
let to: Student;
let other: Student;
beforeEach(async () => {
  classroom = await seedClassroom();
  // The cast tells the compiler that exactly three students come back, one for each variable.
  [from, to, other] = (await seedStudents(classroom, 3)) as [Student, Student, Student];
});

/** One row of every kind for the source, and for the target what stands in the way of some of them. */
async function recordHistory() {
  const classroomId = classroom.id;
  const day = (student: Student, date: string) =>
    attendance.create({ classroomId, studentId: student.id, date, status: "absent", excused: true });
  const summary = (student: Student, monthKey: string, content: string) =>
    aiResult.create({ classroomId, studentId: student.id, type: "monthly_summary", monthKey, content });
  // The source has two days and the target one of them, so the 8th can move and the 9th is a
  // conflict.
  await day(from, "2026-11-08");
  await day(from, "2026-11-09");
  await day(to, "2026-11-09");
  for (const [student, examId] of [
    [from, "e1"],
    [from, "e2"],
    [to, "e2"],
  ] as const) {
    // The same pattern for exams: e1 is free, while e2 already has a result for the target.
    await examResult.create({ examId, studentId: student.id, level: "good" });
  }
  await summary(from, "1405-07", "مهر");
  await summary(from, "1405-08", "آبان");
  // The target has its own summary for month 08, so only the source's month 07 can move.
  await summary(to, "1405-08", "آبان او");
  await classroomQuestion.create({
    classroomId,
    studentId: from.id,
    subjectId: "x",
    date: "2026-11-08",
    performanceLevel: "good",
  });
  await studentNote.create({
    studentId: from.id,
    title: "",
    content: "کمک به دوستان",
    type: "positive",
    date: "2026-11-08T06:00:00.000Z",
  });
  await parentMessage.create({
    classroomId,
    studentId: from.id,
    messageType: "absence",
    channel: "shad",
    content: "سلام",
    generatedByAI: false,
    date: "2026-11-08",
  });
  // Source and target attend the same meeting, so simply swapping the id would list the target
  // twice.
  await parentMeeting.create({
    classroomId,
    studentIds: [other.id, from.id, to.id],
    date: "2026-11-08",
    topic: "پیشرفت",
    outcome: "",
  });
  // Three cases: the source alone, both students, and nobody named. Only the first two name the
  // source, which makes its homework count 2, and the empty list must stay empty.
  for (const assignedStudentIds of [[from.id], [to.id, from.id], []]) {
    await homework.create({
      classroomId,
      subjectId: "x",
      title: "تمرین",
      description: "",
      dateAssigned: "2026-11-08",
      generatedByAI: false,
      assignedStudentIds,
    });
  }
}

test("a history moves to the other row, but for what that row already has", async () => {
  await recordHistory();
  expect(await studentHistory.counts(from.id)).toMatchObject({
    attendance: 2,
    examResults: 2,
    classroomQuestions: 1,
    studentNotes: 1,
    parentMessages: 1,
    aiResults: 2,
    parentMeetings: 1,
    homework: 2,
  });
  // Kept for comparison, since the move replaces this row with another.
  const before = await attendance.getStudentAttendance(from.id, "2026-11-08");
  // One conflict each in attendance, exam results and summaries gives the three that remain with
  // the source. Meetings and homework have none, because there only a list of ids changes.
  expect(await studentHistory.move(from.id, to.id)).toMatchObject({
    moved: {
      attendance: 1,
      examResults: 1,
      classroomQuestions: 1,
      studentNotes: 1,
      parentMessages: 1,
      aiResults: 1,
      parentMeetings: 1,
      homework: 2,
    },
    conflicts: [
      { table: "attendance", key: "2026-11-09" },
      { table: "examResults", key: "e2" },
      { table: "aiResults", key: "monthly_summary:1405-08" },
    ],
    remaining: 3,
  });

  const moved = await attendance.getStudentAttendance(to.id, "2026-11-08");
  // The moved day is a new row, at version 1 with an id of its own, but it keeps the time of
  // creation. The old row can no longer be found.
  expect(moved).toMatchObject({ status: "absent", excused: true, version: 1, createdAt: before?.createdAt });
  expect(moved?.id).not.toBe(before?.id);
  expect(await attendance.getById(before?.id ?? "")).toBeNull();
  // The id contains the student's id, so the summary has to stand under one built from the
  // target's.
  expect(await aiResult.getLatestByStudentAndMonth(to.id, "1405-07")).toMatchObject({
    id: `ai_${to.id}_monthly_summary_1405-07`,
    content: "مهر",
  });
  // The list was other, source, target; the target now stands in it once.
  expect((await parentMeeting.getByStudent(to.id))[0]?.studentIds).toEqual([other.id, to.id]);
  const assigned = (await db.homework.toArray()).map((row) => row.assignedStudentIds);
  // Sorted by length, since the table gives no fixed order here. The list with both students
  // shrinks to the target alone, and so equals the one that named only the source.
  expect(assigned.sort((a, b) => a.length - b.length)).toEqual([[], [to.id], [to.id]]);
  // One own record and one moved record in each of these tables.
  expect(await studentHistory.counts(to.id)).toMatchObject({ attendance: 2, examResults: 2, aiResults: 2 });
});

test("a history is counted wherever rows name the student, also when she has gone or changed the classroom", async () => {
  await recordHistory();
  // Written straight to the table, so that only the student's row changes and her records stay.
  // The counts must not depend on her classroom, nor, after the deletion below, on her row.
  await db.students.update(from.id, { classroomId: "another" });
  expect(await studentHistory.counts(from.id)).toMatchObject({ parentMeetings: 1, homework: 2 });
  await db.students.delete(from.id);
  expect(await studentHistory.counts(from.id)).toMatchObject({ parentMeetings: 1, homework: 2 });
});

test("a history moves only between rows of one classroom", async () => {
  await recordHistory();
  const [stranger] = (await seedStudents(await seedClassroom(), 1)) as [Student];
  await db.students.update(other.id, { deletedAt: "2026-11-09T08:00:00.000Z" });
  await expect(studentHistory.move(from.id, from.id)).rejects.toThrow("مبدأ و مقصد یکی است");
  // Three targets fail with the same message: a student of another classroom, a deleted one of
  // this classroom, and an id without a row.
  for (const target of [stranger.id, other.id, "unknown"]) {
    await expect(studentHistory.move(from.id, target)).rejects.toThrow("دو ردیف یک کلاس نیستند");
  }
  setReadOnlyMode(db.name, true);
  await expect(studentHistory.move(from.id, to.id)).rejects.toThrow(ReadOnlyModeError);
  // The refused moves have left the source's records where they were.
  expect(await studentHistory.counts(from.id)).toMatchObject({ attendance: 2, homework: 2 });
  setReadOnlyMode(db.name, false);
  // A deleted student may still be the source, though not the target. The meeting is the only
  // record that names her, so nothing remains.
  expect(await studentHistory.move(other.id, to.id)).toMatchObject({
    moved: { parentMeetings: 1 },
    remaining: 0,
  });
});

test("a repair that fails after the move undoes it", async () => {
  await recordHistory();
  // Inside this test `attendance` is the database table and hides the repository of the same name.
  const {
    attendance,
    examResults,
    classroomQuestions,
    studentNotes,
    parentMessages,
    aiResults,
    parentMeetings,
  } = db;
  const history = [
    attendance,
    examResults,
    classroomQuestions,
    studentNotes,
    parentMessages,
    aiResults,
    parentMeetings,
  ];
  // Dexie lets an inner transaction join an outer one only if the outer one covers its tables, so
  // all those the move needs are named here.
  const repair = db.transaction("rw", [db.students, db.homework, ...history], async () => {
    expect(await studentHistory.move(from.id, to.id)).toMatchObject({ remaining: 3 });
    throw new Error("killed");
  });
  await expect(repair).rejects.toThrow("killed");
  // The move had succeeded inside the transaction, yet the source has its full counts again,
  // homework included.
  expect(await studentHistory.counts(from.id)).toMatchObject({ attendance: 2, studentNotes: 1, homework: 2 });
});
