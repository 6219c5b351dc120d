import type { Hono } from "hono";
import { z } from "zod";
import { writeText } from "../ai/requests";
import { authorizeActive } from "../authorize";
import { readBody } from "../body";
import type { Services } from "../services";

const KEPT = 2 * 60_000;

const generation = z.object({
  idempotencyKey: z.string().regex(/^[\w-]{21}$/),
  prompt: z.string(),
  maxTokens: z.number().int().min(1).max(4096),
});

interface Answer {
  text: Promise<string>;
  endedAt?: number;
}

/** Texts by the language model. Answers are kept in memory only, for the case that one gets lost and the device asks again. */
export function aiCalls(api: Hono, services: Services) {
  const { now } = services;
  const answers = new Map<string, Answer>();

  api.post("/ai/generate", async (context) => {
    const { deviceId } = await authorizeActive(context, services);
    const { idempotencyKey: key, prompt, maxTokens } = await readBody(context, generation);
    for (const [name, { endedAt = now() }] of answers) if (now() - endedAt > KEPT) answers.delete(name);

    const name = `${deviceId} ${key}`;
    const answer = answers.get(name) ?? { text: writeText(services, { deviceId, key, prompt, maxTokens }) };
    answers.set(name, answer);
    try {
      return context.json({ text: await answer.text });
    } finally {
      answer.endedAt ??= now();
    }
  });
}
