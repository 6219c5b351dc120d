import { expect, test } from "vitest";
import { db } from "@/store/core/db";
import { createBaseEntity } from "@/store/core/ids";
import type { Classroom, PerformanceLevel } from "@/store/core/records";
import { repositories } from "@/store/repositories/repositories";
import { freshDatabase } from "@/testing/database";
import { seedAttendance, seedClassroom, seedLessons, seedStudents, seedSubjects } from "@/testing/seed";
import { loadReportCardData } from "./report-card-data";
import {
  formatPeriodLabel,
  periodRange,
  type ReportCardPeriod,
  schoolYearMonths,
} from "./report-card-period";
import { buildStudentCards } from "./student-cards";
import { buildSubjectSheet } from "./subject-sheet";

freshDatabase();

const MEHR = { start: "2026-09-23", end: "2026-10-22" };

test.each<[ReportCardPeriod, string, string, string]>([
  [{ kind: "month", jy: 1403, jm: 12 }, "2025-02-19", "2025-03-20", "اسفند ۱۴۰۳"],
  [{ kind: "month", jy: 1402, jm: 12 }, "2024-02-20", "2024-03-19", "اسفند ۱۴۰۲"],
  [{ kind: "term", term: 1, startYear: 1403 }, "2024-09-22", "2025-01-19", "نوبت اول ۱۴۰۳-۱۴۰۴"],
  [{ kind: "term", term: 2, startYear: 1403 }, "2025-01-20", "2025-06-21", "نوبت دوم ۱۴۰۳-۱۴۰۴"],
  [
    { kind: "custom", start: "2024-10-20", end: "2024-10-01" },
    "2024-10-01",
    "2024-10-20",
    "۱۰ مهر ۱۴۰۳ تا ۲۹ مهر ۱۴۰۳",
  ],
])("%o runs from %s to %s", (period, start, end, label) => {
  expect(periodRange(period)).toEqual({ start, end });
  expect(formatPeriodLabel(period)).toBe(label);
});

test("a school year's months run from Mehr to Khordad", () => {
  const labels = schoolYearMonths(1405).map(({ label }) => label);
  expect([labels.length, labels[0], labels.at(-1)]).toEqual([9, "مهر ۱۴۰۵", "خرداد ۱۴۰۶"]);
});

async function seedClass(fields: Partial<Classroom> = {}) {
  const classroom = await seedClassroom(fields);
  const subjects = await seedSubjects(classroom.grade);
  const students = await seedStudents(classroom, 2);
  const [first, second] = students;
  const [subject, other] = subjects;
  if (!first || !second || !subject || !other) throw new Error("The seeder gave too little.");
  const question = (date: string, performanceLevel: PerformanceLevel, score?: number, studentId = first.id) =>
    db.classroomQuestions.add({
      ...createBaseEntity(),
      classroomId: classroom.id,
      studentId,
      subjectId: subject.id,
      date,
      performanceLevel,
      ...(score !== undefined && { score }),
    });
  const exam = async (date: string, level: PerformanceLevel, score?: number) => {
    const { id } = await repositories.exam.create({ classroomId: classroom.id, subjectId: subject.id, date });
    await repositories.examResult.create({ examId: id, studentId: first.id, level, score });
    return id;
  };
  return { classroom, first, second, subject, other, question, exam };
}

test("a card has every subject of the class, with the mark that the period's records make", async () => {
  const { classroom, first, subject, question, exam } = await seedClass();
  await seedStudents(classroom, 1, { isActive: false });
  await question("2026-10-01", "veryGood");
  await exam("2026-10-22", "good");
  // Half past midnight here is still the day before in UTC.
  await question("2026-10-22T21:00:00.000Z", "needsEffort");
  await repositories.exam.softDelete(await exam("2026-10-05", "needsEffort"));

  const { source, scale } = await loadReportCardData(classroom);
  const cards = buildStudentCards(source, scale, MEHR);
  expect(cards).toHaveLength(2);
  const card = cards.find(({ studentId }) => studentId === first.id);
  expect(card?.rows).toHaveLength(8);
  expect(card?.rows.find(({ subjectId }) => subjectId === subject.id)).toMatchObject({
    level: "veryGood",
    count: 2,
  });
  expect(card?.rows[1]).toMatchObject({ count: 0, level: undefined, average: undefined });
});

test("out of 20 the mean decides the level, unless there is no valid score", async () => {
  const { classroom, first, second, question } = await seedClass();
  await question("2026-10-01", "good", 15);
  await question("2026-10-02", "good", 15.25);
  await question("2026-10-03", "needsEffort", 7.1);
  await question("2026-10-03", "acceptable", undefined, second.id);
  const { source } = await loadReportCardData(classroom);
  const cards = buildStudentCards(source, "numeric20", MEHR);
  const rowOf = (id: string) => cards.find(({ studentId }) => studentId === id)?.rows[0];
  expect(rowOf(first.id)).toMatchObject({ average: 15.13, level: "good", count: 3 });
  expect(rowOf(second.id)).toMatchObject({ average: undefined, level: "acceptable", count: 1 });
});

test("a day counts once, and an excused absence is an absence", async () => {
  const { classroom, first } = await seedClass();
  await seedAttendance([first], ["2026-10-03", "2026-10-04"], [first.id]);
  await seedAttendance([first], ["2026-10-05", "2026-10-05", "2026-10-23"]);
  await db.attendance.where("date").equals("2026-10-03").modify({ excused: true });
  const { source, scale } = await loadReportCardData(classroom);
  const card = buildStudentCards(source, scale, MEHR).find(({ studentId }) => studentId === first.id);
  expect(card?.attendance).toEqual({ days: 3, present: 1, late: 0, absent: 2, excused: 1 });
});

test("a sheet counts the days on which the lesson was held, and every student's mean the same", async () => {
  const { classroom, first, second, subject, question, exam } = await seedClass({ grade: 7 });
  await seedLessons(classroom, [{ dayOfWeek: 1, lessonOrder: 1, subjectId: subject.id, weekParity: "odd" }]);
  // Two Saturdays, a Monday with a question, a Tuesday without anything of the subject.
  const days = ["2026-10-03", "2026-10-10", "2026-10-12", "2026-10-13"];
  await seedAttendance([first, second], days, [second.id]);
  await question("2026-10-12", "veryGood", 18);
  await question("2026-10-14", "good", 15, second.id);
  await exam("2026-10-10", "acceptable", 12.25);

  const { source } = await loadReportCardData(classroom);
  const sheet = buildSubjectSheet(source, subject.id, MEHR);
  expect(sheet).toMatchObject({ sessionCount: 3, classAverage: 15.07 });
  expect(sheet.rows.find(({ studentId }) => studentId === first.id)).toMatchObject({
    examScores: [12.25],
    questionScores: [18],
    average: 15.13,
    attendance: { present: 3, late: 0, absent: 0 },
  });
  expect(sheet.rows.find(({ studentId }) => studentId === second.id)?.attendance.absent).toBe(3);
});

test("a subject that the teacher doesn't teach has no sheet", async () => {
  const { classroom, subject, other } = await seedClass({ grade: 7 });
  const { source } = await loadReportCardData({ ...classroom, mySubjectIds: [subject.id] });
  expect(() => buildSubjectSheet(source, other.id, MEHR)).toThrow("این درس در «درس‌های من» این کلاس نیست.");
});

test("teacher and school are named where they are known", async () => {
  const classroom = await seedClassroom();
  expect(await loadReportCardData(classroom)).toMatchObject({
    teacherName: undefined,
    schoolName: undefined,
  });
  const schoolLink = {
    organizationId: "o",
    orgClassroomId: "c",
    organizationName: "",
    linkId: "l",
    assignmentId: "a",
    kind: "homeroom" as const,
    linkedAt: "",
    schoolName: " دبستان امید ",
  };
  expect((await loadReportCardData({ ...classroom, schoolLink })).schoolName).toBe("دبستان امید");
});
