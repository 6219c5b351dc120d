import type { Context } from "hono";
import type { ContentfulStatusCode } from "hono/utils/http-status";

/** An answer that refuses a call. Its sentence may be shown to the teacher; `details` stand beside it in the answer. */
export class CallError extends Error {
  override readonly name = "CallError";

  constructor(
    readonly status: ContentfulStatusCode,
    readonly code: string,
    message: string,
    readonly details: { retryAfter?: number; attemptsRemaining?: number } = {},
  ) {
    super(message);
  }
}

/** Why the server can't start, as a sentence for whoever starts it. */
export class StartError extends Error {
  override readonly name = "StartError";
}

export const notFoundError = () => new CallError(404, "not_found", "این نشانی در سرور نیست.");
const NO_ANSWER = "سرور نتوانست پاسخ بدهد؛ کمی بعد دوباره تلاش کن.";
export const internalError = () => new CallError(500, "internal_error", NO_ANSWER);
/** Phones try again after seconds, and not after minutes as with a fault of the server's own. */
export const unavailableError = () => new CallError(503, "unavailable", NO_ANSWER);

export function answerError(context: Context, error: CallError) {
  const { retryAfter } = error.details;
  if (retryAfter !== undefined) context.header("Retry-After", String(retryAfter));
  return context.json(errorBody(error), error.status);
}

export function errorBody({ code, message, details }: CallError) {
  return { error: { code, message, ...details } };
}

export const log = (text: string) => console.error(`${new Date().toISOString()} ${text}`);

/** What went wrong and where in the code, never what the caller sent: an address's query, headers and bodies hold secrets. */
export function logFailure(what: string, error: unknown) {
  const cause = error instanceof Error && error.cause ? `\ncaused by ${stackOf(error.cause)}` : "";
  log(`${what}: ${stackOf(error)}${cause}`);
}

function stackOf(error: unknown) {
  return error instanceof Error ? (error.stack ?? String(error)) : `a thrown ${typeof error}`;
}
