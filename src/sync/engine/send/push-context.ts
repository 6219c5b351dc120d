import type { LocalDatabase } from "@/store/core/db";
import type { PushLimits } from "@/store/core/wire";
import type { PullTouched } from "../touched";
import type { SyncAction } from "./classify-response";
import type { SyncTransport } from "./transport";

export const DEFAULT_PUSH_LIMITS: Readonly<PushLimits> = {
  maxChanges: 500,
  maxBytes: 262_144,
  maxRecordBytes: 131_072,
};

/** What one call of the push or of the initial upload works with. */
export interface PushContext {
  db: LocalDatabase;
  transport: SyncTransport;
  /** In milliseconds. */
  now: () => number;
  newBatchId?: () => string;
  /** The call's own copy: answers lower it. */
  limits: PushLimits;
  /** The `syncEpoch` that the round began with. */
  epoch: number;
  /** Notes what the winners of other devices have replaced here. */
  touched?: PullTouched;
}

export interface PushStats {
  /** Sends that reached a server. */
  batches: number;
  /** Changes that it has processed. */
  sent: number;
  applied: number;
  lost: number;
  rejected: number;
  replayed: number;
  localRejected: number;
  skipped: number;
}

export function emptyStats(): PushStats {
  return {
    batches: 0,
    sent: 0,
    applied: 0,
    lost: 0,
    rejected: 0,
    replayed: 0,
    localRejected: 0,
    skipped: 0,
  };
}

/** Why a step of a round gave up: no server was reached, the local state was reset meanwhile, or what the server said. */
export type StepFailure = "network" | "epoch" | Exclude<SyncAction, { kind: "ok" }>;

export type PushOutcome =
  { ok: true; stats: PushStats } | { ok: false; stats: PushStats; action: StepFailure };
