import { currentTime } from "@/platform/clock";
import { withLockIfFree } from "@/platform/locks";
import { browserStorage } from "@/platform/storage";
import { hasPendingWork } from "@/shell/classroom/pending-work";
import type { LocalDatabase } from "@/store/core/db";
import {
  accountKeyOf,
  isInitialUploadDone,
  isSyncRunnable,
  readSettingsRow,
  writeSyncSettings,
} from "@/store/core/settings-row";
import { checkSyncAccount } from "./check-account";
import { applySyncIdPlansForEngine } from "./id-plans-for-engine";
import { refreshKnownEntities, SYNC_ENTITY_SETS } from "./pull/known-entities";
import { pullAll } from "./pull/pull-all";
import { checkRepairVersion } from "./pull/repair";
import { emptyPullStats, type PullStats } from "./pull-stats";
import { isRoundRunning, isSyncPaused, trackRound } from "./round-tracking";
import { finishInitialUpload } from "./send/finish-initial-upload";
import { runInitialUpload } from "./send/initial-upload";
import { pushAll } from "./send/push-all";
import { DEFAULT_PUSH_LIMITS, emptyStats, type PushStats } from "./send/push-context";
import { syncLog } from "./send/sync-log";
import { appTransport, type SyncTransport } from "./send/transport";
import { type StoppedRound, stoppedRound } from "./stopped-round";
import { emptyTouched, hasTouched, type PullTouched } from "./touched";
import { applyWithdrawn } from "./withdrawn-state";

export interface SyncRoundOptions {
  db: LocalDatabase;
  transport?: SyncTransport;
  afterPull?: (touched: PullTouched) => Promise<void>;
  /** In milliseconds. */
  now?: () => number;
}

export interface FinishedRound {
  status: "ok";
  push: PushStats;
  pull: PullStats;
  /** Rows that got another id, or gave way to a duplicate. */
  merged: number;
  /** More waits to be uploaded: the next round should come at once. */
  initialPending?: boolean;
}

interface SkippedRound {
  status: "skipped";
  reason: "paused" | "pending_work" | "busy" | "off";
}

export type SyncRoundResult = FinishedRound | SkippedRound | StoppedRound;

export const PAGE_SIZE = 500;
const WEEK_MS = 7 * 24 * 60 * 60_000;

const skipped = (reason: SkippedRound["reason"]): SkippedRound => ({ status: "skipped", reason });

/** Sends what changed here and fetches what changed elsewhere. Fails only where the local database does. */
export async function runSyncRound(options: SyncRoundOptions): Promise<SyncRoundResult> {
  const { db } = options;
  if (isSyncPaused()) return skipped("paused");
  if (hasPendingWork()) return skipped("pending_work");
  if (isRoundRunning(db.name)) return skipped("busy");

  const round = withLockIfFree(`dorvik-sync:${db.name}`, () => runLockedRound(options));
  // Before anything is awaited: whoever asks next must find it running.
  trackRound(db.name, round);
  try {
    const outcome = await round;
    return outcome.locked ? outcome.result : skipped("busy");
  } finally {
    trackRound(db.name);
  }
}

async function runLockedRound(options: SyncRoundOptions): Promise<SyncRoundResult> {
  const { db, now = () => currentTime().getTime() } = options;
  const row = await readSettingsRow(db);
  if (!row || !isSyncRunnable(row)) return skipped("off");
  const transport = options.transport ?? (await appTransport(db));
  if (!transport || !row.deviceToken) {
    const detail = { http: 0, code: "no_token" };
    return stoppedRound("account", { kind: "stop", reason: "not_registered", retryAfterMs: null, detail });
  }

  let epoch = row.syncEpoch ?? 0;
  let result: SyncRoundResult | undefined;
  if (accountKeyOf(row) !== row.syncAccountId) result = await checkSyncAccount({ db, transport, now }, row);
  if (!result) {
    await checkRepairVersion(db);
    await refreshKnownEntities(db, SYNC_ENTITY_SETS);
    const current = await readSettingsRow(db);
    epoch = current?.syncEpoch ?? 0;
    const week = Math.floor(now() / WEEK_MS);
    const merged = await mergeIdsOnce(db, `${epoch}|${current?.appVersion ?? ""}|${week}`);
    result = await exchange(
      { db, transport, now, epoch, touched: emptyTouched() },
      merged,
      options.afterPull,
    );
  }
  // The first run has to store a class, and offers no way back to the server.
  if (result.status === "stopped" && result.reason === "sync_withdrawn" && row.onboardingCompleted)
    await applyWithdrawn(db, { at: new Date(now()).toISOString(), ofEpoch: epoch });
  return result;
}

/** By database: the epoch, version of the application and week in which its rows were last brought to their ids. */
const mergedIds = new Map<string, string>();

/** It reads years of attendance, and hardly ever finds anything: the browser remembers it for the next start. */
async function mergeIdsOnce(db: LocalDatabase, key: string): Promise<number> {
  const place = `dorvik-merged-ids:${db.name}`;
  if ((mergedIds.get(db.name) ?? browserStorage.read(place)) === key) return 0;
  const statistics = Object.values(await applySyncIdPlansForEngine(db));
  const merged = statistics.reduce((sum, table) => sum + table.merged + table.moved + table.displaced, 0);
  if (merged > 0) syncLog("idmerge", { merged });
  mergedIds.set(db.name, key);
  browserStorage.write(place, key);
  return merged;
}

interface RoundContext {
  db: LocalDatabase;
  transport: SyncTransport;
  now: () => number;
  /** Whoever resets the local state raises it; from then on this round writes nothing. */
  epoch: number;
  touched: PullTouched;
}

async function exchange(
  context: RoundContext,
  merged: number,
  afterPull: SyncRoundOptions["afterPull"],
): Promise<SyncRoundResult> {
  const { touched } = context;
  const sent = await send(context, merged);
  if ("status" in sent) {
    if (hasTouched(touched)) await afterPull?.(touched);
    return sent;
  }

  const { push } = sent;
  const pulled = await pullAll({ ...context, entities: SYNC_ENTITY_SETS, pageSize: PAGE_SIZE });
  const { stats: pull } = pulled;
  // What has come before the network broke off is here all the same, and no later pull tells of it again.
  if (pulled.ok || pull.applied > 0 || hasTouched(touched)) await afterPull?.(touched);
  if (!pulled.ok) return stoppedRound("pull", pulled.action, { push, pull });

  await noteSuccess(context, push.sent > 0 ? undefined : pulled.serverTime);
  syncLog("round", {
    pushed: push.sent,
    lost: push.lost,
    rejected: push.rejected + push.localRejected,
    pulled: pull.applied,
    skippedDirty: pull.skippedDirty,
    corrupt: pull.corrupt,
  });
  return { status: "ok", push, pull, merged, ...(pulled.repairUpload && { initialPending: true }) };
}

/** Gives the round's result where it ends before the pull. */
async function send(context: RoundContext, merged: number): Promise<SyncRoundResult | { push: PushStats }> {
  const { db, now, epoch } = context;
  let push = emptyStats();
  if (!isInitialUploadDone(await readSettingsRow(db))) {
    const upload = await runInitialUpload({ ...context, limits: { ...DEFAULT_PUSH_LIMITS } });
    push = upload.stats;
    if (!upload.ok) return stoppedRound("initial", upload.action, { push });
    if (!upload.complete) return { status: "ok", push, pull: emptyPullStats(), merged, initialPending: true };
    const repair = (await readSettingsRow(db))?.syncRepair;
    const finish = await finishInitialUpload(db, context.transport, epoch, now);
    if (!finish.ok) return stoppedRound("initial", finish.action, { push });
    syncLog("initial", { sent: push.sent, batches: push.batches });
    if (repair?.phase === "upload") syncLog("repair", { done: 1, uploaded: push.sent }, { why: repair.why });
  }
  if (!isInitialUploadDone(await readSettingsRow(db))) {
    const detail = { http: 0, code: "initial_not_done" };
    return stoppedRound("initial", { kind: "stop", reason: "backoff", retryAfterMs: 0, detail }, { push });
  }

  const pushed = await pushAll({ ...context, limits: { ...DEFAULT_PUSH_LIMITS } });
  push = sumOf(push, pushed.stats);
  return pushed.ok ? { push } : stoppedRound("push", pushed.action, { push });
}

/** The server's time tells how wrong the clock is. An answer to a push has told it already, and more exactly. */
async function noteSuccess({ db, now, epoch }: RoundContext, serverTime: string | undefined): Promise<void> {
  const skew = Date.parse(serverTime ?? "") - now();
  await db.transaction("rw", db.appSettings, async () => {
    if (((await readSettingsRow(db))?.syncEpoch ?? 0) !== epoch) return;
    await writeSyncSettings(db, {
      syncLastSuccessAt: new Date(now()).toISOString(),
      ...(Number.isFinite(skew) && { syncClockSkewMs: skew }),
    });
  });
}

function sumOf(a: PushStats, b: PushStats): PushStats {
  const sum = emptyStats();
  for (const name of Object.keys(sum) as (keyof PushStats)[]) sum[name] = a[name] + b[name];
  return sum;
}
