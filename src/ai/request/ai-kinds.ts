export type AiKind =
  | "briefing"
  | "parentMessage"
  | "monthlySummary"
  | "subjectPerformance"
  | "homework"
  | "teacherMonth"
  | "remedialMerge";

/** The longest prompt of each kind, in UTF-16 units. */
export const AI_INPUT_BUDGET: Readonly<Record<AiKind, number>> = {
  briefing: 3000,
  parentMessage: 2000,
  monthlySummary: 5500,
  subjectPerformance: 2000,
  homework: 2000,
  teacherMonth: 6000,
  remedialMerge: 9000,
};

/** How long the answer may be when the request doesn't say. */
export const AI_MAX_TOKENS: Readonly<Record<AiKind, number>> = {
  briefing: 700,
  parentMessage: 300,
  monthlySummary: 512,
  subjectPerformance: 400,
  homework: 512,
  teacherMonth: 700,
  remedialMerge: 4096,
};
