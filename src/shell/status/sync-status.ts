/** Why a round of synchronisation could not go on. */
export type SyncStopReason =
  | "token_expired"
  | "unauthorized"
  | "account_switch"
  | "sync_withdrawn"
  | "phone_required"
  | "account_deleted"
  | "not_registered"
  | "not_enabled"
  | "rejoin_pending"
  | "rate_limited"
  | "client_error"
  | "server_error"
  | "backoff";

/** The state of synchronisation as the screens see it. A record is replaced as a whole, never changed in place. */
export interface SyncStatus {
  phase: "off" | "idle" | "running" | "stopped";
  /** Of the last stop or wait. */
  reason: SyncStopReason | null;
  /** Local changes that wait to be sent. */
  queued: number;
  /** Changes that another device's replaced and that the teacher has not acknowledged. */
  lost: number;
  lastSuccessAt: string | null;
  /** Server clock minus device clock. */
  clockSkewMs: number | null;
  nextRetryAt: number | null;
  /** Tells of a classroom that a round has replaced. */
  classroomNotice: string | null;
  /** Set while the first upload of existing records runs. */
  initialUpload: { sent: number; total: number } | null;
  pull: { cursor: number; lastSeq: number } | null;
}

const initial: SyncStatus = {
  phase: "off",
  reason: null,
  queued: 0,
  lost: 0,
  lastSuccessAt: null,
  clockSkewMs: null,
  nextRetryAt: null,
  classroomNotice: null,
  initialUpload: null,
  pull: null,
};

let current = initial;
let hasCaughtUp = false;
const statusListeners = new Set<() => void>();
const roundListeners = new Set<() => void>();

export function getSyncStatus(): SyncStatus {
  return current;
}

/** What a page drawn ahead of time shows. */
export function getServerSyncStatus(): SyncStatus {
  return initial;
}

/** Fields are compared by identity: a new record with equal contents counts as a change. */
export function patchSyncStatus(fields: Partial<SyncStatus>): void {
  if (fields.phase === "running") hasCaughtUp = false;
  const next = { ...current, ...fields };
  const names = Object.keys(next) as (keyof SyncStatus)[];
  if (names.every((name) => Object.is(next[name], current[name]))) return;
  current = next;
  tell(statusListeners);
}

export function subscribeSyncStatus(listener: () => void): () => void {
  return add(statusListeners, listener);
}

/** After every round that was not skipped, also when the status stayed the same. */
export function notifyRoundSettled(isComplete: boolean): void {
  hasCaughtUp = isComplete;
  tell(roundListeners);
}

/** Whether the latest round of this page has sent and fetched everything. While one runs, nobody knows. */
export function isCaughtUp(): boolean {
  return hasCaughtUp;
}

export function subscribeRoundSettled(listener: () => void): () => void {
  return add(roundListeners, listener);
}

function add(listeners: Set<() => void>, listener: () => void): () => void {
  listeners.add(listener);
  return () => {
    listeners.delete(listener);
  };
}

function tell(listeners: Set<() => void>): void {
  for (const listener of [...listeners]) {
    // An earlier one may have removed it.
    if (!listeners.has(listener)) continue;
    try {
      listener();
    } catch {
      // One broken screen must not keep the others from hearing.
    }
  }
}
