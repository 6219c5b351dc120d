import { cleanPlainText } from "@/ai/names/clean-reply";
import { shieldWithNames } from "@/ai/names/name-shield";
import { dropField, dropFirst, dropLast, fitToBudget, promptRoom } from "@/ai/prompts/fit-to-budget";
import {
  ANALYSIS_ORDER,
  type AnalysisSections,
  formatAnalysis,
  parseAnalysis,
} from "@/ai/prompts/monthly-analysis";
import { buildMonthlySummaryPrompt, type MonthlySummaryInput } from "@/ai/prompts/monthly-summary";
import { clipAtWord, dedupe, HIGHLIGHT_K, ITEM_MAX_CHARS } from "@/ai/prompts/prompt-texts";
import { withTeacherGender } from "@/ai/prompts/teacher-address";
import { AI_MAX_TOKENS } from "@/ai/request/ai-kinds";
import { type AiCallResult, callAi } from "@/ai/request/call-ai";
import type { StudentContext } from "@/ai/request/student-context";

/** Fewer are no analysis. */
const MIN_SECTIONS = 2;
const { name, title, levels } = ITEM_MAX_CHARS;

/** From what matters least on. Class questions and the month's counts always stay. */
const DROP_STEPS = [
  dropFirst<MonthlySummaryInput, "examSummaries">("عنوان آزمون (کهنه‌ترین)", "examSummaries"),
  dropLast<MonthlySummaryInput, "behaviorHighlights">("عنوان رفتاری (کم‌تکرارترین)", "behaviorHighlights"),
  dropField<MonthlySummaryInput, "behaviorTrend">("روند رفتار", "behaviorTrend"),
  dropField<MonthlySummaryInput, "behaviorPrevious">("رفتار ماه قبل", "behaviorPrevious"),
  dropField<MonthlySummaryInput, "attendanceTrend">("روند حضور", "attendanceTrend"),
];

export const monthlySummaryGenerator = {
  async generateSummary(
    input: MonthlySummaryInput,
    { classroomId, grade, names }: Pick<StudentContext, "classroomId" | "grade" | "names">,
  ): Promise<AiCallResult<string>> {
    if (!hasData(input)) return { ok: false, error: "no_data" };
    const { prompt } = fitToBudget(
      { ...clip(input), grade: input.grade ?? grade },
      buildMonthlySummaryPrompt,
      promptRoom("monthlySummary"),
      DROP_STEPS,
    );
    return callAi(
      {
        kind: "monthlySummary",
        prompt: await withTeacherGender(prompt),
        maxTokens: AI_MAX_TOKENS.monthlySummary,
        requiresSensitiveData: true,
        classroomId,
      },
      (reply) => readAnalysis(reply, names, input.parentNote),
    );
  },
};

function hasData(input: MonthlySummaryInput): boolean {
  const { positiveCount, negativeCount, absences, lateCount } = input;
  return !!(
    positiveCount ||
    negativeCount ||
    absences ||
    lateCount ||
    input.behaviorHighlights.length ||
    input.questionSummaries.length ||
    input.examSummaries.length
  );
}

function clip(input: MonthlySummaryInput): MonthlySummaryInput {
  const clipAll = (texts: readonly string[], max: number) => texts.map((text) => clipAtWord(text, max));
  return {
    ...input,
    studentName: clipAtWord(input.studentName, 2 * name),
    behaviorHighlights: dedupe(clipAll(input.behaviorHighlights, title + 20)).slice(
      0,
      HIGHLIGHT_K.monthlyBehavior,
    ),
    questionSummaries: clipAll(input.questionSummaries, name + levels + 70),
    examSummaries: clipAll(input.examSummaries, title + 30),
  };
}

function readAnalysis(reply: string, names: readonly string[], parentNote: boolean | undefined): string {
  const text = cleanPlainText(reply);
  if (!text) throw new Error("empty response");
  const parsed = parseAnalysis(text, { parentNote });
  const kept: AnalysisSections = {};
  for (const key of ANALYSIS_ORDER) {
    const items = parsed[key]?.map((item) => shieldWithNames(item, names)).filter(Boolean);
    if (items?.length) kept[key] = items;
  }
  if (Object.keys(kept).length < MIN_SECTIONS) throw new Error("empty after shield");
  return formatAnalysis(kept);
}
