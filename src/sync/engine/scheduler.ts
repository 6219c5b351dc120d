import { currentTime } from "@/platform/clock";
import { whenIdle } from "@/platform/idle";
import { isPageVisible } from "@/platform/visibility";
import { hasPendingWork } from "@/shell/classroom/pending-work";
import {
  getSyncStatus,
  notifyRoundSettled,
  patchSyncStatus,
  type SyncStatus,
} from "@/shell/status/sync-status";
import type { LocalDatabase } from "@/store/core/db";
import { isInitialUploadDone, isSyncRunnable, readSettingsRow } from "@/store/core/settings-row";
import { backoffMs, COOLDOWN_MS, isTerminal } from "./send/backoff";
import { countQueued } from "./send/gather-unsent";
import { syncLog } from "./send/sync-log";
import { runSyncRound, type SyncRoundOptions, type SyncRoundResult } from "./sync-round";

/**
 * What asks for a round. "start" and "foreground" are the teacher's own, and end every wait; "online" ends the one
 * for the network; the others keep to it.
 */
export type SyncTrigger = "start" | "foreground" | "online" | "write" | "periodic" | "retry";

type InstallTriggers = (request: (trigger: SyncTrigger) => void, database: LocalDatabase) => () => void;

/** What every round is given besides the database. */
type RoundDeps = Omit<SyncRoundOptions, "db">;

type FinishedRound = Extract<SyncRoundResult, { status: "ok" }>;
type StoppedRound = Extract<SyncRoundResult, { status: "stopped" }>;

interface SyncEngine {
  db: LocalDatabase;
  deps: RoundDeps;
  /** Failed rounds since the last success. */
  attempt: number;
  timer: ReturnType<typeof setTimeout> | undefined;
  /** Before this time only the teacher's triggers run a round. Infinite after a stop that needs her. */
  holdUntil: number;
  /** How long that was from the stop on. */
  holdMs: number;
  /** The wait is for the network, and ends with its return. */
  softHold: boolean;
  uninstall: () => void;
  inFlight: boolean;
  /** What was asked for during a round. */
  followUp: SyncTrigger | undefined;
  /** Until then other devices are thought to be at work, and rounds come quickly. */
  activeUntil: number;
}

const AFTER_WRITE_MS = 5000;
const UNFINISHED_MS = 1000;
const BUSY_MS = 5000;
const ACTIVE_PERIOD_MS = 15_000;
const IDLE_PERIOD_MS = 60_000;
const ACTIVE_FOR_MS = 300_000;

/** The page's one scheduler. */
let engine: SyncEngine | undefined;

const time = () => currentTime().getTime();

/** Runs rounds from now on, as long as the teacher's account allows it. False when it doesn't. */
export async function startSyncEngine(
  db: LocalDatabase,
  deps: RoundDeps,
  installTriggers: InstallTriggers,
): Promise<boolean> {
  if (!isSyncRunnable(await readSettingsRow(db))) {
    if (!engine) patchSyncStatus({ phase: "off" });
    return false;
  }
  if (engine) return true;
  engine = {
    db,
    deps,
    attempt: 0,
    timer: undefined,
    holdUntil: 0,
    holdMs: 0,
    softHold: false,
    uninstall: () => {},
    inFlight: false,
    followUp: undefined,
    activeUntil: 0,
  };
  engine.uninstall = installTriggers(requestSyncRound, db);
  void refreshStatusCounters(db);
  // Nothing is off while the first round waits for its turn.
  patchSyncStatus({ phase: "running" });
  // It reads much, and the page may have just begun.
  void whenIdle(() => runScheduledRound("start"));
  return true;
}

/** A round that runs is not interrupted; nothing follows it. */
export function stopSyncEngine(): void {
  if (!engine) return;
  clearTimeout(engine.timer);
  engine.uninstall();
  engine = undefined;
  patchSyncStatus({ phase: "off", reason: null, nextRetryAt: null, initialUpload: null });
}

/** What every trigger calls. Without a scheduler nothing happens. */
export function requestSyncRound(trigger: SyncTrigger): void {
  if (!engine) return;
  if (trigger !== "write") void runScheduledRound(trigger);
  else if (engine.inFlight) engine.followUp ??= trigger;
  // Writes don't end a wait for the teacher, and whatever else waits is sent with them.
  else if (engine.holdUntil !== Number.POSITIVE_INFINITY) scheduleRound(engine, trigger, AFTER_WRITE_MS);
}

/** There is one timer: the latest to ask for it wins. */
function scheduleRound(current: SyncEngine, trigger: SyncTrigger, delayMs: number): void {
  clearTimeout(current.timer);
  current.timer = setTimeout(() => void runScheduledRound(trigger), delayMs);
}

async function runScheduledRound(trigger: SyncTrigger): Promise<void> {
  const current = engine;
  if (!current) return;
  const endsEveryWait = trigger === "start" || trigger === "foreground";
  if (current.inFlight) {
    if (endsEveryWait || !current.followUp) current.followUp = trigger;
    return;
  }
  clearTimeout(current.timer);
  if (trigger === "periodic" && !isPageVisible()) {
    scheduleRound(current, trigger, IDLE_PERIOD_MS);
    return;
  }
  const rest = current.holdUntil - time();
  // Where more is left than there was, the clock has been put back, and the wait could last for months.
  const isHeld = rest > 0 && rest <= current.holdMs;
  if (isHeld && !endsEveryWait && !(trigger === "online" && current.softHold)) {
    if (rest !== Number.POSITIVE_INFINITY) scheduleRound(current, "retry", rest);
    return;
  }

  // Lifted for good: a round that is skipped now has to be tried again soon.
  current.holdUntil = 0;
  current.softHold = false;
  const shown = getSyncStatus();
  // Beside an open form the page would jump whenever a message goes and comes back.
  if (hasPendingWork()) {
    tryAgainSoon(current, shown);
    return;
  }
  patchSyncStatus({ phase: "running", reason: null, nextRetryAt: null });
  current.inFlight = true;
  current.followUp = undefined;
  const result = await runSyncRound({ db: current.db, ...current.deps }).catch(asFailedRound);
  if (engine === current) await refreshStatusCounters(current.db);
  current.inFlight = false;
  // What a withdrawal has cut short may have told of its progress once more.
  if (!engine) patchSyncStatus({ initialUpload: null });
  if (engine !== current) return;
  if (result.status !== "skipped") notifyRoundSettled(result.status === "ok" && !result.initialPending);
  if (result.status === "ok") goOnAfter(current, result);
  else if (result.status === "stopped") waitAfter(current, result);
  else if (result.reason === "off") patchSyncStatus({ phase: "off", reason: null, initialUpload: null });
  else tryAgainSoon(current, shown);
}

/** Nothing was learned, so what the last round has found still holds. */
function tryAgainSoon(current: SyncEngine, { phase, reason }: SyncStatus): void {
  scheduleRound(current, "retry", BUSY_MS);
  patchSyncStatus({ phase: phase === "stopped" ? "stopped" : "idle", reason });
}

function asFailedRound(): StoppedRound {
  return {
    status: "stopped",
    reason: "backoff",
    retryAfterMs: null,
    detail: { http: 0, code: "exception" },
  };
}

function goOnAfter(current: SyncEngine, { pull, initialPending }: FinishedRound): void {
  current.attempt = 0;
  patchSyncStatus({ phase: "idle", reason: null, nextRetryAt: null });
  if (pull.applied > 0) current.activeUntil = time() + ACTIVE_FOR_MS;
  if (initialPending) scheduleRound(current, "retry", UNFINISHED_MS);
  else if (current.followUp) scheduleRound(current, "retry", AFTER_WRITE_MS);
  else scheduleRound(current, "periodic", time() < current.activeUntil ? ACTIVE_PERIOD_MS : IDLE_PERIOD_MS);
}

function waitAfter(current: SyncEngine, { reason, retryAfterMs, step, detail }: StoppedRound): void {
  const { attempt } = current;
  syncLog(
    "stop",
    { attempt, retryAfterMs: retryAfterMs ?? -1, http: detail.http },
    { reason, code: detail.code, step },
  );
  if (reason === "sync_withdrawn") {
    stopSyncEngine();
    return;
  }
  if (isTerminal(reason)) {
    current.holdUntil = current.holdMs = Number.POSITIVE_INFINITY;
    patchSyncStatus({ phase: "stopped", reason, nextRetryAt: null });
    // She has acted while the round ran, perhaps signed in again: its answer may be out of date.
    if (current.followUp === "foreground") void runScheduledRound("foreground");
    return;
  }
  current.attempt += 1;
  const delayMs = Math.max(backoffMs(current.attempt, retryAfterMs), COOLDOWN_MS[reason] ?? 0);
  current.holdMs = delayMs;
  current.holdUntil = time() + delayMs;
  current.softHold = reason === "backoff" && retryAfterMs === null;
  scheduleRound(current, "retry", delayMs);
  syncLog("backoff", { attempt: current.attempt, delayMs });
  patchSyncStatus({
    phase: reason === "not_enabled" ? "idle" : "stopped",
    reason,
    nextRetryAt: current.holdUntil,
  });
}

async function refreshStatusCounters(db: LocalDatabase): Promise<void> {
  try {
    const [row, queued] = await Promise.all([readSettingsRow(db), countQueued(db)]);
    patchSyncStatus({
      queued,
      lost: row?.syncLostCount ?? 0,
      lastSuccessAt: row?.syncLastSuccessAt ?? null,
      clockSkewMs: row?.syncClockSkewMs ?? null,
      // Another tab may have ended it.
      ...(isInitialUploadDone(row) && { initialUpload: null }),
    });
  } catch {
    // The figures stay as they were until the next round.
  }
}
