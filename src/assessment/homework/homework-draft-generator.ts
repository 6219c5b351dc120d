import { z } from "zod/mini";
import { parseLooseJson } from "@/ai/names/clean-reply";
import { readRosterNames, shieldForeignNamesFields } from "@/ai/names/roster-names";
import { fitHomework, type HomeworkPromptInput } from "@/ai/prompts/homework";
import { withTeacherGender } from "@/ai/prompts/teacher-address";
import { briefAiErrorMessage } from "@/ai/request/ai-error-texts";
import { AI_MAX_TOKENS } from "@/ai/request/ai-kinds";
import { type AiCallResult, type AiErrorCode, callAi } from "@/ai/request/call-ai";

const homeworkReply = z.object({ title: z.string(), description: z.string() });

export type HomeworkDraft = z.infer<typeof homeworkReply>;

export const homeworkDraftGenerator = {
  async generateHomework(input: HomeworkPromptInput): Promise<AiCallResult<HomeworkDraft>> {
    if (!input.topic.trim()) return { ok: false, error: "no_data" };
    const prompt = await withTeacherGender(fitHomework(input).prompt);
    const names = await readRosterNames();
    return callAi({ kind: "homework", prompt, maxTokens: AI_MAX_TOKENS.homework }, (reply) =>
      readDraft(reply, names),
    );
  },
};

function readDraft(reply: string, names: string[] | undefined): HomeworkDraft {
  const { title, description } = shieldForeignNamesFields(homeworkReply.parse(parseLooseJson(reply)), names);
  const draft = { title: title.trim(), description: description.trim() };
  if (!draft.title && !draft.description) throw new Error("The draft is empty.");
  return draft;
}

export function draftErrorText(code: AiErrorCode): string {
  return briefAiErrorMessage(code, "خطا در تولید تکلیف");
}
