import type { LocalDatabase } from "@/store/core/db";
import type { SyncPullPage } from "@/store/core/wire";
import { classifyResponse, type SyncStop } from "../send/classify-response";
import type { StepFailure } from "../send/push-context";
import { type SyncAnswer, SyncNetworkError, type SyncTransport } from "../send/transport";
import type { PullTouched } from "../touched";
import type { EntitySets } from "./known-entities";
import { startSyncRepair } from "./repair";

/** In one round. The next one goes on from there. */
export const MAX_PAGES = 400;

/** What one pull works with. */
export interface PullContext {
  db: LocalDatabase;
  transport: SyncTransport;
  /** In milliseconds. */
  now: () => number;
  /** The `syncEpoch` that the round began with. */
  epoch: number;
  entities: EntitySets;
  pageSize: number;
  /** What the round has noted before the pull. */
  touched?: PullTouched;
}

type Asked<Body> = { body: Partial<Body>; http: number } | { failure: StepFailure };

export async function askServer<Body>(
  { now }: Pick<PullContext, "now">,
  question: () => Promise<SyncAnswer<Body>>,
): Promise<Asked<Body>> {
  try {
    const { status, headers, json } = await question();
    const action = classifyResponse(status, json, headers.retryAfter, now());
    return action.kind === "ok" ? { body: json ?? {}, http: status } : { failure: action };
  } catch (error) {
    if (error instanceof SyncNetworkError) return { failure: "network" };
    throw error;
  }
}

/** A server that has got other data than it had begins the repair instead of giving a page. */
export async function askForPage(
  context: PullContext,
  cursor: number,
  knownGeneration: string | undefined,
  entities?: readonly string[],
): Promise<Asked<SyncPullPage>> {
  const { db, transport, pageSize, epoch } = context;
  const asked = await askServer(context, () => transport.pull(cursor, pageSize, entities));
  if ("failure" in asked || !knownGeneration || asked.body.gen === undefined) return asked;
  if (asked.body.gen === knownGeneration) return asked;
  await startSyncRepair(db, "reset", asked.body.gen || null, epoch);
  return { failure: stopWith("backoff", 0, asked.http, "server_gen_changed") };
}

/** The server's log ends before the device's cursor. */
export function isCursorAhead(failure: StepFailure): boolean {
  return typeof failure !== "string" && failure.kind === "reset_cursor";
}

export const CURSOR_AHEAD_TWICE = stopWith("server_error", null, 409, "cursor_ahead_twice");

function stopWith(
  reason: SyncStop["reason"],
  retryAfterMs: number | null,
  http: number,
  code: string,
): SyncStop {
  return { kind: "stop", reason, retryAfterMs, detail: { http, code } };
}
