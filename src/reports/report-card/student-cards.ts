import { meanLevel } from "@/reports/mean-level";
import type { Attendance, GradingScale, PerformanceLevel, Subject } from "@/store/core/records";
import { groupBy } from "@/store/rules/group-by";
import { bandLevel, scoreStats } from "@/store/rules/scores";
import { fullNameOf } from "@/store/rules/student-names";
import { type AssessmentMark, collectAssessmentMarks, rowsWithin, scoresOf } from "./assessment-marks";
import { activeStudentsOf, cardSubjectsOf, type ReportCardSource } from "./report-card-data";
import type { DateRange } from "./report-card-period";

/** An elementary student's card: every subject of the classroom, and the attendance. */
export interface StudentReportCard {
  studentId: string;
  studentName: string;
  rows: SubjectCardRow[];
  attendance: AttendanceSummary;
}

export interface SubjectCardRow {
  subjectId: string;
  name: string;
  level?: PerformanceLevel;
  /** Out of 20. */
  average?: number;
  /** Of all marks, scored or not. */
  count: number;
}

/** In days. Excused days are among the absent ones. */
export interface AttendanceSummary {
  days: number;
  present: number;
  late: number;
  absent: number;
  excused: number;
}

export function buildStudentCards(
  source: ReportCardSource,
  scale: GradingScale,
  range: DateRange,
): StudentReportCard[] {
  const marks = groupBy(collectAssessmentMarks(source, range), keyOf);
  const attendance = groupBy(rowsWithin(source.attendance, range), ({ studentId }) => studentId);
  const subjects = cardSubjectsOf(source);
  return activeStudentsOf(source).map((student) => ({
    studentId: student.id,
    studentName: fullNameOf(student).trim(),
    rows: subjects.map((subject) =>
      subjectRow(subject, marks.get(keyOf({ studentId: student.id, subjectId: subject.id })) ?? [], scale),
    ),
    attendance: countDays(attendance.get(student.id) ?? []),
  }));
}

function keyOf({ studentId, subjectId }: Pick<AssessmentMark, "studentId" | "subjectId">): string {
  return `${studentId} ${subjectId}`;
}

function subjectRow(
  { id: subjectId, name }: Subject,
  marks: readonly AssessmentMark[],
  scale: GradingScale,
): SubjectCardRow {
  const average = scale === "numeric20" ? scoreStats(scoresOf(marks))?.average : undefined;
  const level = average === undefined ? meanLevel(marks.map((mark) => mark.level)) : bandLevel(average);
  return { subjectId, name, level, average, count: marks.length };
}

function countDays(rows: readonly Attendance[]): AttendanceSummary {
  const days = onePerDay(rows);
  const count = (status: Attendance["status"]) => days.filter((row) => row.status === status).length;
  return {
    days: days.length,
    present: count("present"),
    late: count("late"),
    absent: count("absent"),
    excused: days.filter((row) => row.status === "absent" && row.excused).length,
  };
}

/** Of two rows for one student and day, which synchronisation may leave for a moment, the first counts. */
export function onePerDay(rows: readonly Attendance[]): Attendance[] {
  return Array.from(groupBy(rows, ({ date }) => date).values(), ([first]) => first);
}
