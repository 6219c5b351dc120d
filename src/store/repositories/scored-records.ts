/*
 * Turns the input for a classroom question or an exam result into a complete row, without storing
 * it. Both builders first pass score and level to `assertScoreMatchesLevel` and only then create
 * the base fields.
 */
import { createBaseEntity } from "@/store/core/ids";
import type { ClassroomQuestion, ExamResult } from "@/store/core/records";
import type { RecordFields } from "@/store/core/stamped-writes";
import { assertScoreMatchesLevel } from "@/store/rules/scores";

export type ClassroomQuestionInput = RecordFields<ClassroomQuestion>;
export type ExamResultInput = RecordFields<ExamResult>;

export function buildClassroomQuestion(input: ClassroomQuestionInput): ClassroomQuestion {
  const { classroomId, studentId, subjectId, date, performanceLevel, note, score } = input;
  assertScoreMatchesLevel(score, performanceLevel);
  // Fields are taken by name, so extra properties of the input don't reach the row.
  return {
    ...createBaseEntity(),
    classroomId,
    studentId,
    subjectId,
    date,
    performanceLevel,
    note,
    score,
  };
}

export function buildExamResult(input: ExamResultInput): ExamResult {
  const { examId, studentId, level, note, expectationLevels, score } = input;
  assertScoreMatchesLevel(score, level);
  return {
    ...createBaseEntity(),
    examId,
    studentId,
    level,
    note,
    expectationLevels,
    score,
  };
}
