import { readOnline } from "@/platform/network";
import { isRecord } from "@/store/rules/untrusted";
import { BackendError, NetworkError } from "./backend-errors";
import { callAddress, listServerAddresses, rememberServerAddress } from "./server-addresses";
import { withRetry } from "./with-retry";

const API_TIMEOUT_MS = 45_000;

export interface BackendRequestOptions {
  method: "GET" | "POST";
  /** Below "/v1", with a slash in front and perhaps a query. */
  path: string;
  /** The device token. */
  token?: string | undefined;
  body?: object | undefined;
  /** For one try at one address. */
  timeoutMs?: number;
  /** Is told the address that gave the answer: links in it may be relative to that. */
  onAnswerFrom?: (address: string) => void;
}

export interface CheckedRequestOptions<Answer> extends BackendRequestOptions {
  /** Loads the schema that the answer must pass, so that it comes with the request and not with the page. */
  answer: () => Promise<AnswerSchema<Answer>>;
}

/** One of `zod/mini`. It refuses only what the reader of the answer can't bear. */
export interface AnswerSchema<Answer> {
  safeParse(answer: unknown): { success: true; data: Answer } | { success: false };
}

export interface EndpointResolver {
  /** The addresses in the order in which they are tried. */
  resolve(): Promise<readonly string[]>;
  remember(base: string, endpoints: unknown): Promise<void>;
}

/** See `backendRequest`. */
export function createBackendRequest(resolver: EndpointResolver) {
  return async <Answer>(
    options: BackendRequestOptions & Partial<CheckedRequestOptions<Answer>>,
  ): Promise<Answer> => {
    // Before the call: nothing is changed on the server whose answer could then not be read.
    const schema = await options.answer?.().catch((error: Error) => {
      throw new NetworkError(error.message);
    });
    const { address, answer } = await withRetry(
      (budgetMs) => askInTurn(resolver, options, budgetMs),
      (error) => options.method === "GET" && error instanceof NetworkError,
      { shouldRetry: readOnline },
    );
    options.onAnswerFrom?.(address);
    if (!schema) return answer;
    const read = schema.safeParse(answer);
    if (!read.success) throw new NetworkError(invalidAnswerFrom(address));
    return read.data;
  };
}

export const request = createBackendRequest({
  resolve: listServerAddresses,
  remember: rememberServerAddress,
});

/** Goes on to the next address only as long as nobody has given an answer of ours. */
async function askInTurn(
  { resolve, remember }: EndpointResolver,
  options: BackendRequestOptions,
  budgetMs: number,
) {
  const { timeoutMs = API_TIMEOUT_MS } = options;
  const limitMs = budgetMs ? Math.min(timeoutMs, budgetMs) : timeoutMs;
  let failure = new NetworkError("هیچ آدرس سروری پیکربندی نشده است");
  for (const base of await resolve()) {
    try {
      const address = callAddress(base, options.path);
      const { status, text } = await send(address, options, limitMs);
      // Before the status: a proxy's error page is no answer of ours, a refusal in JSON is.
      const answer = parseAnswer(text, base);
      if (status < 200 || status > 299) throw refusalOf(answer, status);
      remember(base, isRecord(answer) ? answer.endpoints : undefined).catch(() => undefined);
      return { address, answer };
    } catch (error) {
      if (error instanceof BackendError) throw error;
      failure = new NetworkError((error instanceof Error && error.message) || "خطای شبکه");
    }
  }
  throw failure;
}

async function send(address: string, { method, token, body }: BackendRequestOptions, limitMs: number) {
  const abort = new AbortController();
  const response = await within(
    limitMs,
    abort,
    fetch(address, {
      method,
      headers: {
        Accept: "application/json",
        ...(body && { "Content-Type": "application/json" }),
        ...(token && { Authorization: `Bearer ${token}` }),
      },
      ...(body && { body: JSON.stringify(body) }),
      signal: abort.signal,
    }),
  );
  return { status: response.status, text: await within(limitMs, abort, response.text()) };
}

/** The phone shell's native requests don't hear the signal, so the wait itself ends as well. */
export async function within<Result>(
  limitMs: number,
  abort: AbortController,
  work: Promise<Result>,
): Promise<Result> {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const limit = new Promise<never>((_, reject) => {
    timer = setTimeout(() => {
      abort.abort();
      reject(abort.signal.reason);
    }, limitMs);
  });
  try {
    return await Promise.race([work, limit]);
  } finally {
    clearTimeout(timer);
  }
}

function parseAnswer(text: string, base: string) {
  if (!text) return null;
  try {
    return JSON.parse(text);
  } catch {
    throw new NetworkError(invalidAnswerFrom(base));
  }
}

function invalidAnswerFrom(address: string): string {
  return `پاسخ نامعتبر از ${address}`;
}

function refusalOf(answer: unknown, status: number): BackendError {
  const details = isRecord(answer) && isRecord(answer.error) ? answer.error : {};
  const code = typeof details.code === "string" ? details.code : "unknown";
  const message = typeof details.message === "string" ? details.message : `HTTP ${status}`;
  return new BackendError(code, message, status, details);
}
