import { z } from "zod/mini";
import { parseLooseJson } from "@/ai/names/clean-reply";
import { shieldWithNames } from "@/ai/names/name-shield";
import { promptRoom } from "@/ai/prompts/fit-to-budget";
import { TEACHER_MONTH_DATA_BUDGET } from "@/ai/prompts/prompt-texts";
import { withTeacherGender } from "@/ai/prompts/teacher-address";
import { AI_MAX_TOKENS } from "@/ai/request/ai-kinds";
import { type AiCallResult, callAi } from "@/ai/request/call-ai";
import {
  buildTeacherMonthContext,
  buildTeacherMonthPrompt,
  renderTeacherMonthBlock,
  type TeacherMonthAiInput,
} from "./month-prompt";
import type { TeacherMonthSummary } from "./month-summary-cache";

const MOST_STRENGTHS = 3;
const MOST_SUGGESTIONS = 2;

const list = z.catch(z.array(z.unknown()), []);
const monthReply = z.object({ strengths: list, suggestions: list, closing: z.catch(z.string(), "") });

export const teacherMonthAiService = {
  /** Only the class's figures leave the device, so no consent is asked for. */
  async generate(input: TeacherMonthAiInput): Promise<AiCallResult<TeacherMonthSummary>> {
    if (!hasData(input)) return { ok: false, error: "no_data" };
    const graded = { ...input, grade: input.grade ?? (input.data.grade || undefined) };
    const room = promptRoom("teacherMonth") - buildTeacherMonthPrompt(graded, "").length;
    const block = renderTeacherMonthBlock(
      buildTeacherMonthContext(input.data),
      Math.min(TEACHER_MONTH_DATA_BUDGET, room),
    );
    const request = {
      kind: "teacherMonth",
      prompt: await withTeacherGender(buildTeacherMonthPrompt(graded, block.prompt)),
      maxTokens: AI_MAX_TOKENS.teacherMonth,
    } as const;
    return callAi(request, readMonthReply);
  },
};

function hasData({ data, otherCount }: TeacherMonthAiInput): boolean {
  const { attendanceDays, behavior, questionsBySubject, exams, lessonsBySubject, homeworkAssigned } = data;
  return [
    attendanceDays,
    behavior.positive,
    behavior.negative,
    questionsBySubject.length,
    exams.length,
    lessonsBySubject.length,
    homeworkAssigned,
    otherCount,
  ].some((count) => count > 0);
}

function readMonthReply(reply: string): TeacherMonthSummary {
  const { strengths, suggestions, closing } = monthReply.parse(parseLooseJson(reply));
  const summary = {
    strengths: textsOf(strengths).slice(0, MOST_STRENGTHS),
    suggestions: textsOf(suggestions).slice(0, MOST_SUGGESTIONS),
    closing: shieldWithNames(closing, []),
  };
  if (!summary.strengths.length && !summary.suggestions.length) throw new Error("The summary is empty.");
  return summary;
}

function textsOf(items: readonly unknown[]): string[] {
  return items.flatMap((item) => (typeof item === "string" && shieldWithNames(item, [])) || []);
}
