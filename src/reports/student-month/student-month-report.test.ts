import { beforeEach, expect, test } from "vitest";
import { behaviorService } from "@/roster/behavior-service";
import type { Classroom, PerformanceLevel, Student } from "@/store/core/records";
import { repositories } from "@/store/repositories/repositories";
import { fixClock } from "@/testing/clock";
import { freshDatabase } from "@/testing/database";
import { seedAttendance, seedClassroom, seedStudents, seedSubjects } from "@/testing/seed";
import { monthlyReportService } from "./student-month-report";

freshDatabase();

/** Aban 1405 reaches from 23 October to 21 November 2026. */
const MONTH = "1405-08";
let classroom: Classroom;
let student: Student;

beforeEach(async () => {
  fixClock("2026-11-09T08:00:00+03:30");
  classroom = await seedClassroom({ grade: 5 });
  await seedSubjects(5);
  const [first] = await seedStudents(classroom, 1);
  if (!first) throw new Error("No student");
  student = first;
  await repositories.teacher.create({ fullName: "مریم احمدی" });
});

const reportOf = (month = MONTH, analysis = true) =>
  monthlyReportService.generateReport(student.id, month, { analysis });

function ask(date: string, performanceLevel: PerformanceLevel, score?: number, subjectId = "subj_g5_2") {
  const own = { classroomId: classroom.id, studentId: student.id };
  return repositories.classroomQuestion.create({ ...own, subjectId, date, performanceLevel, score });
}

async function examine(date: string, title: string, level: PerformanceLevel, score?: number) {
  const exam = await repositories.exam.create({
    classroomId: classroom.id,
    subjectId: "subj_g5_2",
    date,
    title,
  });
  await repositories.examResult.create({ examId: exam.id, studentId: student.id, level, score });
  return exam;
}

test("a month has its own records, the oldest first, and the means of the month before", async () => {
  await repositories.teacher.patch({ gradingScale: "numeric20" });
  await examine("2026-11-10", "دوم", "good", 15);
  await examine("2026-10-23", "اول", "veryGood", 18);
  await repositories.exam.delete((await examine("2026-11-01", "حذف‌شده", "good")).id);
  await ask("2026-11-21", "good", 15.5);
  await ask("2026-11-01", "good", undefined, "gone");
  await ask("2026-11-22", "good");
  await ask("2026-10-22", "veryGood", 17.25);
  await ask("2026-10-21", "good", 16);

  const report = await reportOf();
  expect(report.oralParticipation).toEqual([
    {
      subjectId: "gone",
      subjectName: "نامشخص",
      total: 1,
      distribution: { needsEffort: 0, acceptable: 0, good: 1, veryGood: 0 },
    },
    expect.objectContaining({ subjectName: "ریاضی", total: 1, scores: [15.5] }),
  ]);
  expect(report.exams.map(({ examTitle, score }) => [examTitle, score])).toEqual([
    ["اول", 18],
    ["دوم", 15],
  ]);
  expect(report.previous?.oral).toMatchObject([
    { total: 2, levelMean: 3.5, scoreMean: 16.625, scoreCount: 2 },
  ]);
  expect(report.previous?.exams).toEqual({ count: 0 });

  await repositories.teacher.patch({ gradingScale: "descriptive4" });
  expect(JSON.stringify(await reportOf())).not.toMatch(/score/);
});

test("a point given just after midnight belongs to the new day, with the teacher's own reason", async () => {
  fixClock("2026-10-23T00:20:00+03:30");
  await behaviorService.addPositivePoint(student.id, " کمک به دوستان ");
  fixClock("2026-10-23T00:21:00+03:30");
  await behaviorService.addNegativePoint(student.id);
  await behaviorService.addNote(student.id, "عینک تازه دارد");
  const { behavior, teacherNotes } = await reportOf();
  expect(behavior).toEqual({
    positiveCount: 1,
    negativeCount: 1,
    notes: [
      { date: "2026-10-23", type: "positive", title: "امتیاز مثبت", reason: "کمک به دوستان" },
      { date: "2026-10-23", type: "negative", title: "امتیاز منفی" },
    ],
  });
  expect(teacherNotes).toEqual(["عینک تازه دارد"]);
  const shown = await reportOf(MONTH, false);
  expect(shown.behavior.notes[0]).toEqual({
    date: "2026-10-22T20:50:00.000Z",
    type: "positive",
    title: "امتیاز مثبت",
  });
  expect(shown).not.toHaveProperty("previous");
});

test("the 15th ends the first half; one late arrival makes a month to compare with, a note alone doesn't", async () => {
  await behaviorService.addNote(student.id, "یادداشت");
  await seedAttendance([student], ["2026-11-06", "2026-11-07"], [student.id]);
  const report = await reportOf();
  expect(report.attendance).toEqual({
    absences: 2,
    lateCount: 0,
    recordedDays: 2,
    halves: {
      first: { days: 1, absences: 1, lateCount: 0 },
      second: { days: 1, absences: 1, lateCount: 0 },
    },
  });
  expect(report).not.toHaveProperty("previous");
  await repositories.attendance.create({
    classroomId: classroom.id,
    studentId: student.id,
    date: "2026-10-05",
    status: "late",
  });
  expect((await reportOf()).previous).toEqual({
    oral: [],
    exams: { count: 0 },
    behavior: { positiveCount: 0, negativeCount: 0 },
    attendance: { absences: 0, lateCount: 1, recordedDays: 1 },
  });
});
