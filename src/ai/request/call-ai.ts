import { readOnline } from "@/platform/network";
import { getActiveClassroom, isArchivedClassroom } from "@/shell/classroom/active-classroom";
import { asThisDevice } from "@/shell/server/as-this-device";
import { BackendError, NetworkError } from "@/shell/server/backend-errors";
import { backendRequest } from "@/shell/server/backend-request";
import { deviceService } from "@/shell/server/device-service";
import { db } from "@/store/core/db";
import { isReadOnlyMode } from "@/store/core/write-guards";
import { repositories } from "@/store/repositories/repositories";
import { createId } from "@/store/rules/create-id";
import { AI_INPUT_BUDGET, AI_MAX_TOKENS, type AiKind } from "./ai-kinds";
import { countCall, getRemainingCallsToday } from "./daily-calls";

export interface AiRequest {
  kind: AiKind;
  /** Whole, with the line on how to address the teacher. */
  prompt: string;
  maxTokens?: number;
  /** The prompt speaks of named students, which needs the teacher's consent. */
  requiresSensitiveData?: boolean;
  /** The classroom of the student whom the text is about, from `studentContext`: she may belong to another one than the active. */
  classroomId?: string;
}

export type AiErrorCode =
  | "read_only"
  | "archived"
  | "prompt_too_long"
  | "consent_required"
  | "offline"
  | "rate_limited"
  | "not_configured"
  | "quota_exceeded"
  | "capacity_exhausted"
  | "service_unavailable"
  | "api_error"
  | "parse_error"
  /** Never from `callAi`: the features' own word for having nothing to write about. */
  | "no_data";

export type AiCallResult<Data> =
  | { ok: true; data: Data }
  /** The message is the server's or the browser's own and not for the teacher. */
  | { ok: false; error: AiErrorCode; message?: string };

const CODES_OF_SERVER = new Map<string, AiErrorCode>([
  ["quota_exceeded", "quota_exceeded"],
  ["free_capacity_exhausted", "capacity_exhausted"],
  ["unauthorized", "not_configured"],
  ["provider_rate_limited", "service_unavailable"],
  ["provider_unavailable", "service_unavailable"],
  ["provider_auth_error", "service_unavailable"],
  ["no_key_available", "service_unavailable"],
  ["no_provider_configured", "service_unavailable"],
  ["network_error", "service_unavailable"],
  ["too_many_attempts", "service_unavailable"],
  ["prompt_too_long", "prompt_too_long"],
]);

/**
 * The one way to the language model. `parse` makes the caller's data of the reply and throws where it can't be used.
 * Never rejects: whatever goes wrong is one of the codes, for which `aiErrorMessage` has the sentences.
 */
export async function callAi<Data>(
  request: AiRequest,
  parse: (reply: string) => Data,
): Promise<AiCallResult<Data>> {
  try {
    const refusal = await refusalOf(request);
    if (refusal) return { ok: false, error: refusal };
    const token = await deviceService.ensureRegistered();
    if (!token) return { ok: false, error: "not_configured" };
    const reply = await generate(request, token);
    countCall();
    return readReply(reply, parse);
  } catch (error) {
    return failureOf(error);
  }
}

/** All that can be known without the network, so that a refusal costs nothing. */
async function refusalOf(request: AiRequest): Promise<AiErrorCode | undefined> {
  if (isReadOnlyMode(db.name)) return "read_only";
  if (isArchivedClassroom(await getActiveClassroom())) return "archived";
  const { classroomId } = request;
  if (classroomId && isArchivedClassroom(await repositories.classroom.getById(classroomId))) {
    return "archived";
  }
  if (request.prompt.length > AI_INPUT_BUDGET[request.kind]) return "prompt_too_long";
  const settings = await repositories.appSettings.getSettings();
  if (request.requiresSensitiveData && !settings?.aiSensitiveDataConsent) return "consent_required";
  if (!(await readOnline())) return "offline";
  return getRemainingCallsToday() ? undefined : "rate_limited";
}

async function generate({ kind, prompt, maxTokens }: AiRequest, token: string): Promise<string> {
  const body = { idempotencyKey: createId(21), prompt, maxTokens: maxTokens ?? AI_MAX_TOKENS[kind] };
  const { text } = await asThisDevice(token, (token) =>
    backendRequest({
      method: "POST",
      path: "/ai/generate",
      token,
      body,
      answer: () => import("./ai-answer").then(({ aiAnswer }) => aiAnswer),
    }),
  );
  return text;
}

function readReply<Data>(reply: string, parse: (reply: string) => Data): AiCallResult<Data> {
  if (isReasoning(reply)) {
    console.warn("[callAi]", `parse_error — پاسخ استدلال مدل بود، نه خود پاسخ | طول: ${reply.length}`);
    return { ok: false, error: "parse_error" };
  }
  try {
    return { ok: true, data: parse(reply) };
  } catch (error) {
    const start = reply.slice(0, 150);
    console.warn(
      "[callAi]",
      `parse_error — طول پاسخ: ${reply.length} | شروع پاسخ: ${start} | خطا: ${messageOf(error)}`,
    );
    return { ok: false, error: "parse_error" };
  }
}

/** Some models send what they thought, most often in English, in place of the answer or before it. */
function isReasoning(reply: string): boolean {
  if (/<\/?think>/i.test(reply)) return true;
  const text = reply.trim().replace(/^```[A-Za-z]*\s*/, "");
  const latin = text.match(/[A-Za-z]/g)?.length ?? 0;
  const persian = text.match(/[\u0600-\u06ff]/g)?.length ?? 0;
  const [firstLetter = ""] = text.match(/[A-Za-z\u0600-\u06ff]/) ?? [];
  return !/^[{[]/.test(text) && /[A-Za-z]/.test(firstLetter) && latin >= 30 && latin > persian;
}

function failureOf(error: unknown): AiCallResult<never> {
  const message = messageOf(error);
  if (error instanceof BackendError) {
    return { ok: false, error: CODES_OF_SERVER.get(error.code) ?? "api_error", message };
  }
  return { ok: false, error: error instanceof NetworkError ? "service_unavailable" : "api_error", message };
}

function messageOf(error: unknown): string {
  return (error instanceof Error && error.message) || "unknown";
}
