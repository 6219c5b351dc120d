import type { LocalDatabase } from "@/store/core/db";
import { readSettingsRow } from "@/store/core/settings-row";
import type { PendingSyncBatch } from "@/store/core/sync-settings";
import type { PushLimits, SyncBatch } from "@/store/core/wire";
import { writeInEpoch } from "../epoch";
import { applyAnswer, sentRows } from "./apply-answer";
import { applyLocal } from "./apply-local";
import { createBatchId } from "./batch-id";
import { classifyResponse } from "./classify-response";
import type { PlannedChange } from "./plan-input";
import type { PushContext, PushStats, StepFailure } from "./push-context";
import { SyncNetworkError } from "./transport";

type SendOutcome = "ok" | "shrink" | StepFailure;

/** The batch is stored before it goes out: whatever happens then, the same one is sent again first. */
export async function sendChanges(
  context: PushContext,
  changes: readonly PlannedChange[],
  stats: PushStats,
  initial?: PendingSyncBatch["initial"],
): Promise<SendOutcome> {
  const batchId = (context.newBatchId ?? createBatchId)();
  const { syncCursor: cursor = 0 } = (await readSettingsRow(context.db)) ?? {};
  const batch: PendingSyncBatch = {
    batchId,
    body: buildBody(batchId, new Date(context.now()).toISOString(), changes),
    refs: changes.map(({ ref }) => ref),
    cursor,
    ...(initial && { initial }),
  };
  await savePending(context.db, batch, context.epoch);
  return sendBatch(context, batch, stats);
}

export function savePending(database: LocalDatabase, batch: PendingSyncBatch | null, epoch: number) {
  return writeInEpoch(database, epoch, { syncPendingBatch: batch ?? undefined });
}

export function buildBody(batchId: string, deviceTime: string, changes: readonly PlannedChange[]): string {
  const batch: SyncBatch = { batchId, deviceTime, changes: changes.map(({ change }) => change) };
  return JSON.stringify(batch);
}

/** The server knows a batch by its id, so only the time may change. It stands before all that a teacher has written. */
function withTime(body: string, nowMs: number): string {
  return body.replace(/"deviceTime":"[^"]*"/, `"deviceTime":"${new Date(nowMs).toISOString()}"`);
}

export async function sendBatch(
  context: PushContext,
  batch: PendingSyncBatch,
  stats: PushStats,
): Promise<SendOutcome> {
  const { db, transport, now, limits, epoch, touched } = context;
  const answer = await transport.push(withTime(batch.body, now())).catch((error: unknown) => {
    if (error instanceof SyncNetworkError) return null;
    throw error;
  });
  if (!answer) return "network";
  stats.batches++;

  const { status, headers, json } = answer;
  const action = classifyResponse(status, json, headers.retryAfter, now());
  if (action.kind === "shrink") {
    await savePending(db, null, epoch);
    await shrink(context, batch, stats);
    return "shrink";
  }
  if (action.kind !== "ok") {
    // A body that can't be read would stand in the way for ever.
    if (status === 400) await savePending(db, null, epoch);
    return action;
  }

  if (headers.replayed) stats.replayed++;
  lowerLimits(limits, json?.limits);
  const { processed, applied, lost, rejected } = await applyAnswer(db, batch, json ?? {}, epoch, touched);
  stats.sent += processed;
  stats.applied += applied;
  stats.lost += lost;
  stats.rejected += rejected;
  if (processed > 0) return "ok";
  const detail = { http: status, code: "nothing_processed" };
  return { kind: "stop", reason: "server_error", retryAfterMs: null, detail };
}

/** After "too large": half as many changes at once. A single one that is too large will never get through. */
async function shrink({ db, limits }: PushContext, { refs }: PendingSyncBatch, stats: PushStats) {
  const [ref, ...others] = refs;
  if (others.length) {
    limits.maxChanges = Math.floor(refs.length / 2);
  } else if (ref) {
    await applyLocal(db, [{ table: ref.table, rows: sentRows(ref), code: "batch_too_large" }]);
    stats.localRejected++;
  }
}

function lowerLimits(limits: PushLimits, given: Partial<PushLimits> = {}): void {
  limits.maxChanges = Math.min(limits.maxChanges, given.maxChanges ?? limits.maxChanges);
  limits.maxBytes = given.maxBytes ?? limits.maxBytes;
  limits.maxRecordBytes = given.maxRecordBytes ?? limits.maxRecordBytes;
}
