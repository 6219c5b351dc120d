import type { SyncStopReason } from "@/shell/status/sync-status";

export interface StopDetail {
  http: number;
  code: string;
  scope?: string;
  limit?: number;
}

export interface SyncStop {
  kind: "stop";
  reason: SyncStopReason;
  /** What the server asks for. */
  retryAfterMs: number | null;
  detail: StopDetail;
}

/** What an answer means for the round. */
export type SyncAction = { kind: "ok" } | SyncStop | { kind: "reset_cursor" } | { kind: "shrink" };
