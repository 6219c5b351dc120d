import { localDayOf } from "@/roster/day-gaps";
import type { PerformanceLevel } from "@/store/core/records";
import { scoreOf } from "@/store/rules/scores";
import { byOldestDate } from "@/store/rules/text-order";
import type { ReportCardSource } from "./report-card-data";
import type { DateRange } from "./report-card-period";

export interface AssessmentMark {
  studentId: string;
  subjectId: string;
  /** A local day. */
  date: string;
  level: PerformanceLevel;
  score?: number;
  kind: "question" | "exam";
}

/** The rows of a period, each with its local day as its date. */
export function rowsWithin<Row extends { date: string }>(
  rows: readonly Row[],
  { start, end }: DateRange,
): Row[] {
  return rows
    .map((row) => ({ ...row, date: localDayOf(row.date) }))
    .filter(({ date }) => start <= date && date <= end);
}

/** The oldest day first; within a day questions before exams. */
export function collectAssessmentMarks(source: ReportCardSource, range: DateRange): AssessmentMark[] {
  const questions = rowsWithin(source.questions, range).map(
    (question): AssessmentMark => ({
      studentId: question.studentId,
      subjectId: question.subjectId,
      date: question.date,
      level: question.performanceLevel,
      score: scoreOf(question),
      kind: "question",
    }),
  );
  const exams = new Map(rowsWithin(source.exams, range).map((exam) => [exam.id, exam]));
  const results = source.examResults.flatMap((result): AssessmentMark[] => {
    const exam = exams.get(result.examId);
    if (!exam) return [];
    const { subjectId, date } = exam;
    const { studentId, level } = result;
    return [{ studentId, subjectId, date, level, score: scoreOf(result), kind: "exam" }];
  });
  return [...questions, ...results].sort(byOldestDate);
}

export function scoresOf(marks: readonly AssessmentMark[]): number[] {
  return marks.flatMap(({ score }) => score ?? []);
}
