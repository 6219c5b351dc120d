import { Hono } from "hono";
import { onTestFinished } from "vitest";
import { listen } from "../listen";

interface Asked {
  model: string;
  messages: { role: string; content: string }[];
  max_tokens: number;
  stream: boolean;
}

/** One event of a chat-completions API, as most providers write it. */
export const piece = (content: string) =>
  `data: ${JSON.stringify({ choices: [{ delta: { content } }] })}\n\n`;
export const DONE = "data: [DONE]\n\n";

/** A stand-in for the provider of a language model. It gives the answer that the test has set and notes what it was asked. */
export async function startProvider() {
  const provider = {
    settings: {
      url: "",
      model: "small",
      key: "secret-key",
      patience: 60_000,
      dailyPerDevice: 30,
      dailyTotal: 1000,
    },
    asked: [] as Asked[],
    keys: [] as (string | undefined)[],
    answer: (): Response | Promise<Response> => new Response(piece("سلام ") + piece("خانم معلم") + DONE),
  };
  const { port, close } = await listen(
    new Hono().post("/v1/chat/completions", async (context) => {
      provider.asked.push(await context.req.json());
      provider.keys.push(context.req.header("Authorization"));
      return provider.answer();
    }).fetch,
    0,
    "127.0.0.1",
  );
  onTestFinished(close);
  provider.settings.url = `http://127.0.0.1:${port}/v1/chat/completions`;
  return provider;
}

/** An answer whose pieces come one by one and which then stays open. */
export function openAnswer(...pieces: (string | Uint8Array)[]): Response {
  const encoder = new TextEncoder();
  return new Response(
    new ReadableStream({
      start(controller) {
        for (const part of pieces) controller.enqueue(typeof part === "string" ? encoder.encode(part) : part);
      },
    }),
  );
}
