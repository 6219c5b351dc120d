import { readOnline } from "@/platform/network";
import { rawFetch } from "@/shell/server/raw-fetch";
import { withRetry } from "@/shell/server/with-retry";
import { TeacherError } from "@/store/core/teacher-error";
import { withinLimit } from "./within-limit";

const ANSWER_LIMIT_MS = 15_000;
/** What fails at once is tried again, what has kept her waiting isn't. */
const RETRY_WITHIN_MS = 3_000;
/** A large file may take its time, but a connection can fall silent within it and never say so. */
const SILENCE_LIMIT_MS = 30_000;

/** The limit holds for the wait until the answer begins. */
async function fetchWithTimeout(address: string, limitMs: number, init?: RequestInit): Promise<Response> {
  const abort = new AbortController();
  try {
    return await withinLimit(rawFetch(address, { ...init, signal: abort.signal }), limitMs);
  } catch (error) {
    abort.abort();
    throw error;
  }
}

export function fetchWithRetry(address: string, init?: RequestInit): Promise<Response> {
  const start = performance.now();
  return withRetry(
    () => fetchWithTimeout(address, ANSWER_LIMIT_MS, init),
    () => performance.now() - start < RETRY_WITHIN_MS,
    { shouldRetry: readOnline },
  );
}

/** An answer without bytes is no file. */
export async function readBytes(response: Response): Promise<ArrayBuffer> {
  const reader = response.body?.getReader();
  if (!reader) throw new Error("empty answer");
  const chunks: Uint8Array<ArrayBuffer>[] = [];
  try {
    for (;;) {
      const { done, value } = await withinLimit(reader.read(), SILENCE_LIMIT_MS);
      if (done) break;
      chunks.push(value);
    }
  } catch (error) {
    void reader.cancel().catch(() => undefined);
    throw error;
  }
  const bytes = await new Blob(chunks).arrayBuffer();
  if (bytes.byteLength === 0) throw new Error("empty answer");
  return bytes;
}

export function refusal(words: string, { status }: Response): TeacherError {
  return new TeacherError(`${words} (status ${status})`);
}
