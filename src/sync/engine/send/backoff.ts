import type { SyncStopReason } from "@/shell/status/sync-status";

const SECOND = 1000;
const MINUTE = 60 * SECOND;
const HOUR = 60 * MINUTE;

/** The least wait after a stop. */
export const COOLDOWN_MS: Readonly<Partial<Record<SyncStopReason, number>>> = {
  not_enabled: 6 * HOUR,
  rate_limited: MINUTE,
  client_error: HOUR,
  server_error: 10 * MINUTE,
};

const TERMINAL: readonly SyncStopReason[] = [
  "token_expired",
  "unauthorized",
  "account_switch",
  "sync_withdrawn",
  "phone_required",
  "account_deleted",
  "not_registered",
];

/** Waiting doesn't help: the teacher has to do something first. */
export function isTerminal(reason: SyncStopReason): boolean {
  return TERMINAL.includes(reason);
}

/** From two seconds, doubled with each failure up to five minutes, and never less than the server asks for. */
export function backoffMs(attempt: number, retryAfterMs: number | null): number {
  const doublings = Math.min(Math.max(attempt - 1, 0), 20);
  return Math.max(retryAfterMs ?? 0, Math.min(5 * MINUTE, 2 * SECOND * 2 ** doublings));
}
