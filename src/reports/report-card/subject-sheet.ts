import type { Attendance } from "@/store/core/records";
import { TeacherError } from "@/store/core/teacher-error";
import { getDayOfWeek, parseDateLocal } from "@/store/rules/dates";
import { groupBy } from "@/store/rules/group-by";
import { scoreStats } from "@/store/rules/scores";
import { fullNameOf } from "@/store/rules/student-names";
import { type AssessmentMark, collectAssessmentMarks, rowsWithin, scoresOf } from "./assessment-marks";
import { activeStudentsOf, cardSubjectsOf, type ReportCardSource } from "./report-card-data";
import type { DateRange } from "./report-card-period";
import { onePerDay } from "./student-cards";

/** A secondary class in one subject. */
export interface SubjectSheet {
  subjectId: string;
  subjectName: string;
  rows: SheetRow[];
  classAverage?: number;
  /** Days on which the lesson was held and attendance taken. */
  sessionCount: number;
}

export interface SheetRow {
  studentId: string;
  studentName: string;
  /** The oldest first, as in `questionScores`. */
  examScores: number[];
  questionScores: number[];
  average?: number;
  /** On the lesson's days. */
  attendance: { present: number; late: number; absent: number };
}

export function buildSubjectSheet(
  source: ReportCardSource,
  subjectId: string,
  range: DateRange,
): SubjectSheet {
  const subject = cardSubjectsOf(source).find(({ id }) => id === subjectId);
  if (!subject) throw new TeacherError("این درس در «درس‌های من» این کلاس نیست.");

  const marks = collectAssessmentMarks(source, range).filter((mark) => mark.subjectId === subjectId);
  const attendance = rowsWithin(source.attendance, range);
  const lessonDays = subjectLessonDays(source, subjectId, range, marks, attendance);
  const marksOf = groupBy(marks, ({ studentId }) => studentId);
  const daysOf = groupBy(
    attendance.filter(({ date }) => lessonDays.has(date)),
    ({ studentId }) => studentId,
  );

  const rows = activeStudentsOf(source).map((student): SheetRow => {
    const own = marksOf.get(student.id) ?? [];
    const days = onePerDay(daysOf.get(student.id) ?? []);
    const count = (status: Attendance["status"]) => days.filter((row) => row.status === status).length;
    return {
      studentId: student.id,
      studentName: fullNameOf(student).trim(),
      examScores: scoresOf(own.filter(({ kind }) => kind === "exam")),
      questionScores: scoresOf(own.filter(({ kind }) => kind === "question")),
      average: scoreStats(scoresOf(own))?.average,
      attendance: { present: count("present"), late: count("late"), absent: count("absent") },
    };
  });
  return {
    subjectId,
    subjectName: subject.name,
    rows,
    classAverage: scoreStats(rows.flatMap(({ average }) => average ?? []))?.average,
    sessionCount: lessonDays.size,
  };
}

/** Attendance is taken once a day; it tells of a lesson on the days on which the lesson was held or stands in the timetable. */
function subjectLessonDays(
  { lessonRecords, schedules }: ReportCardSource,
  subjectId: string,
  range: DateRange,
  marks: readonly AssessmentMark[],
  attendance: readonly Attendance[],
): Set<string> {
  const isOfSubject = (row: { subjectId: string }) => row.subjectId === subjectId;
  const weekdays = new Set(schedules.filter(isOfSubject).map(({ dayOfWeek }) => dayOfWeek));
  const held = new Set(
    [...rowsWithin(lessonRecords.filter(isOfSubject), range), ...marks].map(({ date }) => date),
  );
  const recorded = new Set(attendance.map(({ date }) => date));
  return new Set(
    [...recorded].filter((day) => held.has(day) || weekdays.has(getDayOfWeek(parseDateLocal(day)) + 1)),
  );
}
