import { z } from "zod";
import { log, logFailure } from "../errors";
import { aiRefusal } from "./refusals";

export interface AiProvider {
  /** The whole address of a chat-completions API. */
  url: string;
  model: string;
  key?: string;
  /** Milliseconds for one answer. */
  patience: number;
}

/** Rejects with the error for the teacher. */
export type WriteText = (prompt: string, maxTokens: number) => Promise<string>;

/** What the provider says may repeat the prompt, which speaks of children: of its refusals only the status is logged. */
export function writeTextThrough({ url, model, key, patience }: AiProvider): WriteText {
  return async (prompt, maxTokens) => {
    const time = AbortSignal.timeout(patience);
    const response = await fetch(url, {
      method: "POST",
      headers: { "Content-Type": "application/json", ...(key && { Authorization: `Bearer ${key}` }) },
      body: JSON.stringify({
        model,
        messages: [{ role: "user", content: prompt }],
        max_tokens: maxTokens,
        stream: true,
      }),
      redirect: "manual",
      signal: time,
    }).catch((error) => {
      logFailure("The AI provider can't be reached", error);
      throw aiRefusal(time.aborted ? "provider_unavailable" : "network_error");
    });
    if (!response.ok || !response.body) {
      await response.body?.cancel();
      log(`The AI provider refused a text: status ${response.status}`);
      throw aiRefusal(refusalOf(response.status));
    }
    const text = await readText(response.body, time);
    if (text.trim()) return text;
    log(`The AI provider wrote nothing: ${time.aborted ? "out of time" : "an empty answer"}`);
    throw aiRefusal("provider_unavailable");
  };
}

function refusalOf(status: number) {
  if (status === 401 || status === 403) return "provider_auth_error";
  return status === 429 ? "provider_rate_limited" : "provider_unavailable";
}

/** The pieces of the answer as they come. When the time is over, what is there counts, as if it had been ordered so short. */
async function readText(body: ReadableStream<Uint8Array>, time: AbortSignal): Promise<string> {
  const decoder = new TextDecoder();
  let text = "";
  let rest = "";
  try {
    for await (const chunk of body) {
      const lines = (rest + decoder.decode(chunk, { stream: true })).split("\n");
      rest = lines.pop() ?? "";
      for (const line of lines) {
        if (/^data: ?\[DONE\]/.test(line)) return text;
        text += pieceOf(line);
      }
    }
    return text + pieceOf(rest);
  } catch {
    if (time.aborted) return text;
    // The error itself isn't logged: that of an unreadable line quotes it.
    log(`The AI provider's answer broke off after ${text.length} characters`);
    throw aiRefusal("provider_unavailable");
  }
}

const event = z.object({
  error: z.null().optional(),
  choices: z.array(z.object({ delta: z.object({ content: z.string().nullish() }).optional() })).default([]),
});

/** Lines without data keep the connection alive. */
function pieceOf(line: string): string {
  const [, data] = /^data: ?(.+)$/s.exec(line.trim()) ?? [];
  if (!data) return "";
  return event.parse(JSON.parse(data)).choices[0]?.delta?.content ?? "";
}
