import { z } from "zod";
import { CallError } from "../errors";
import type { Services } from "../services";
import { tehranDayOf } from "../tehran-day";
import { type AiRefusal, aiRefusal } from "./refusals";

/** The largest prompt that the application sends, in UTF-16 units. */
const LONGEST_PROMPT = 9000;
const MINUTE = 60_000;
const DAYS_30 = 30 * 24 * 60 * MINUTE;

export interface AiRequest {
  deviceId: string;
  key: string;
  prompt: string;
  maxTokens: number;
}

/** Has the text written, if the day's answers aren't used up, and notes what became of the request. */
export async function writeText(services: Services, request: AiRequest): Promise<string> {
  const { database, ai } = services;
  const { id, refusal } = await admit(services, request);
  if (refusal || !ai) throw aiRefusal(refusal ?? "no_provider_configured");
  let outcome = "written";
  try {
    return await ai.write(request.prompt, request.maxTokens);
  } catch (error) {
    outcome = error instanceof CallError ? error.code : "internal_error";
    throw error;
  } finally {
    await database.run("UPDATE ai_requests SET outcome = ? WHERE id = ?", [outcome, id]);
  }
}

const counted = z.object({ device: z.number(), nameless: z.number(), total: z.number() });
const caller = z.object({ phone: z.string().nullable() });
const inserted = z.object({ id: z.number() });

/**
 * Only answers are counted, and the requests that still run, so that those of one moment can't pass a limit together.
 * After a minute none runs any more: a killed server has left it behind.
 */
async function admit({ database, ai, now }: Services, { deviceId, key, prompt }: AiRequest) {
  const [time, day] = [now(), tehranDayOf(now())];
  return database.transaction(async (queries) => {
    const [today = { device: 0, nameless: 0, total: 0 }] = await queries.select(
      counted,
      `SELECT count(*) AS total, count(CASE WHEN device_id = ? THEN 1 END) AS device,
          count(CASE WHEN phone IS NULL THEN 1 END) AS nameless
        FROM ai_requests LEFT JOIN devices ON devices.id = device_id LEFT JOIN accounts ON accounts.id = account_id
        WHERE day = ? AND (outcome = 'written' OR (outcome IS NULL AND asked_at > ?))`,
      [deviceId, day, time - MINUTE],
    );
    const [account] = await queries.select(
      caller,
      "SELECT phone FROM accounts JOIN devices ON account_id = accounts.id WHERE devices.id = ?",
      [deviceId],
    );
    let refusal: AiRefusal | null = null;
    if (prompt.length > LONGEST_PROMPT) refusal = "prompt_too_long";
    else if (!ai) refusal = "no_provider_configured";
    else if (today.device >= ai.dailyPerDevice) refusal = "quota_exceeded";
    else if (today.total >= ai.dailyTotal) refusal = "free_capacity_exhausted";
    // Anybody can register more of them, and must not use up what teachers with a number share.
    else if (!account?.phone && today.nameless >= Math.ceil(ai.dailyTotal / 2))
      refusal = "free_capacity_exhausted";
    const [row] = await queries.select(
      inserted,
      "INSERT INTO ai_requests (device_id, key, asked_at, day, outcome) VALUES (?, ?, ?, ?, ?) RETURNING id",
      [deviceId, key, time, day, refusal],
    );
    return { id: row?.id ?? 0, refusal };
  });
}

/** What the daily clean-up does for them. */
export function forgetOldAiRequests({ database, now }: Services) {
  return database.run("DELETE FROM ai_requests WHERE asked_at <= ?", [now() - DAYS_30]);
}
