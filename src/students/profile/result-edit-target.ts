import type { PerformanceLevel } from "@/store/core/records";
import { formatDateShort } from "@/store/rules/dates";
import { scoreOf } from "@/store/rules/scores";
import type { StudentEvidence } from "./student-evidence";
import { type AssessmentRef, questionTitle } from "./timeline-events";

export interface ResultEditTarget {
  ref: AssessmentRef;
  /** Names the result to the teacher. */
  label: string;
  initialLevel: PerformanceLevel;
  initialScore?: number;
  /** The result was recorded objective by objective. */
  hasExpectationDetails: boolean;
}

/** Undefined when the student has no such result. */
export function buildResultEditTarget(
  { questions, examWithResults, subjectMap }: StudentEvidence,
  ref: AssessmentRef,
): ResultEditTarget | undefined {
  if (ref.kind === "question") {
    const question = questions.find(({ id }) => id === ref.id);
    return (
      question && {
        ref,
        label: `${questionTitle(subjectMap.get(question.subjectId)?.name)} — ${formatDateShort(question.date)}`,
        initialLevel: question.performanceLevel,
        initialScore: scoreOf(question),
        hasExpectationDetails: false,
      }
    );
  }
  const entry = examWithResults.find(({ result }) => result.id === ref.id);
  if (!entry) return undefined;
  const { exam, result, expectationDetails } = entry;
  const subjectName = subjectMap.get(exam.subjectId)?.name ?? "ارزشیابی";
  return {
    ref,
    label: exam.title ? `${subjectName} — ${exam.title}` : subjectName,
    initialLevel: result.level,
    initialScore: scoreOf(result),
    hasExpectationDetails: expectationDetails.length > 0,
  };
}
