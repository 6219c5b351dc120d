import { readRosterNames } from "@/ai/names/roster-names";
import { fitRemedialMerge, type RemedialMergeInput } from "@/ai/prompts/remedial-merge";
import { withTeacherGender } from "@/ai/prompts/teacher-address";
import { AI_MAX_TOKENS } from "@/ai/request/ai-kinds";
import { type AiCallResult, callAi } from "@/ai/request/call-ai";
import type { MergeSuggestion } from "./merge-suggestion";
import { readMergeReply } from "./read-merge-reply";

export const remedialMergeService = {
  /** For the active classroom, unless another is given. */
  async getMergeSuggestions(
    input: RemedialMergeInput,
    classroomId?: string,
  ): Promise<AiCallResult<MergeSuggestion[]>> {
    if (!input.chapters.some(({ topics }) => topics.length >= 2)) return { ok: false, error: "no_data" };
    const prompt = await withTeacherGender(fitRemedialMerge(input).prompt);
    const names = await readRosterNames(classroomId);
    return callAi({ kind: "remedialMerge", prompt, maxTokens: AI_MAX_TOKENS.remedialMerge }, (reply) =>
      readMergeReply(reply, input.chapters, names),
    );
  },
};
