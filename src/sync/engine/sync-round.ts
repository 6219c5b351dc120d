import type { SyncStopReason } from "@/shell/status/sync-status";
import type { LocalDatabase } from "@/store/core/db";
import type { PullStats, PullTouched } from "./pull-stats";
import type { StopDetail } from "./send/classify-response";
import type { PushStats } from "./send/push-context";
import type { SyncTransport } from "./send/transport";

export interface SyncRoundOptions {
  db: LocalDatabase;
  transport?: SyncTransport;
  afterPull?: (touched: PullTouched) => Promise<void>;
  /** In milliseconds. */
  now?: () => number;
}

export type SyncRoundResult =
  | { status: "ok"; push: PushStats; pull: PullStats; merged: number; initialPending?: boolean }
  | { status: "skipped"; reason: "paused" | "pending_work" | "busy" | "off" }
  | {
      status: "stopped";
      reason: SyncStopReason;
      retryAfterMs: number | null;
      step?: "account" | "initial" | "push" | "pull";
      detail: StopDetail;
      push?: PushStats;
      pull?: PullStats;
    };

/** Sends what changed here and fetches what changed elsewhere. Records don't travel yet. */
export async function runSyncRound(_options: SyncRoundOptions): Promise<SyncRoundResult> {
  return { status: "skipped", reason: "off" };
}
