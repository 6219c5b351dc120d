import { z } from "zod/mini";
import { parseLooseJson } from "@/ai/names/clean-reply";
import { loadRosterNames, shieldForeignNamesFields } from "@/ai/names/roster-names";
import { fitHomework, type HomeworkPromptInput } from "@/ai/prompts/homework";
import { withTeacherGender } from "@/ai/prompts/teacher-address";
import { sharedAiErrorTexts } from "@/ai/request/ai-error-texts";
import { AI_MAX_TOKENS } from "@/ai/request/ai-kinds";
import { type AiCallResult, type AiErrorCode, callAi } from "@/ai/request/call-ai";

const homeworkReply = z.object({ title: z.string(), description: z.string() });

export type HomeworkDraft = z.infer<typeof homeworkReply>;

export const homeworkDraftGenerator = {
  async generateHomework(input: HomeworkPromptInput): Promise<AiCallResult<HomeworkDraft>> {
    if (!input.topic.trim()) return { ok: false, error: "no_data" };
    const prompt = await withTeacherGender(fitHomework(input).prompt);
    await loadRosterNames();
    return callAi({ kind: "homework", prompt, maxTokens: AI_MAX_TOKENS.homework }, readDraft);
  },
};

function readDraft(reply: string): HomeworkDraft {
  const { title, description } = shieldForeignNamesFields(homeworkReply.parse(parseLooseJson(reply)));
  const draft = { title: title.trim(), description: description.trim() };
  if (!draft.title && !draft.description) throw new Error("The draft is empty.");
  return draft;
}

const ERROR_TEXTS: Partial<Record<AiErrorCode, string>> = {
  ...sharedAiErrorTexts(),
  not_configured: "هوش مصنوعی هنوز فعال نشده. یک بار به اینترنت وصل شو.",
  offline: "اتصال اینترنت نداری",
  rate_limited: "به سقف AI رسیدید",
  api_error: "خطای سرور — دوباره تلاش کن",
  parse_error: "پاسخ AI قابل خواندن نبود",
  service_unavailable: "سرویس هوش مصنوعی موقتاً در دسترس نیست. کمی بعد دوباره تلاش کن.",
};

export function draftErrorText(code: AiErrorCode): string {
  return ERROR_TEXTS[code] ?? "خطا در تولید تکلیف";
}
