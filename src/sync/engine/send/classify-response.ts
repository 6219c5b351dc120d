import type { SyncStopReason } from "@/shell/status/sync-status";
import { isRecord } from "@/store/rules/untrusted";
import { isCode } from "./sync-log";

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

const FORBIDDEN: ReadonlyMap<unknown, SyncStopReason> = new Map([
  ["sync_not_enabled", "not_enabled"],
  ["sync_withdrawn", "sync_withdrawn"],
  ["phone_required", "phone_required"],
  ["account_deleted", "account_deleted"],
]);

export function classifyResponse(
  status: number,
  body: unknown,
  retryAfter: string | null,
  nowMs: number,
): SyncAction {
  if (status >= 200 && status < 300) return { kind: "ok" };
  const error = isRecord(body) && isRecord(body.error) ? body.error : {};
  const { code } = error;
  if (status === 413) return { kind: "shrink" };
  if (status === 409 && code === "cursor_ahead") return { kind: "reset_cursor" };

  const detail = detailOf(status, error);
  const stop = (reason: SyncStopReason): SyncStop => ({ kind: "stop", reason, retryAfterMs: null, detail });
  const wait = (reason: SyncStopReason): SyncStop => ({
    ...stop(reason),
    retryAfterMs: parseRetryAfter(retryAfter, nowMs) ?? secondsOf(error.retryAfter),
  });
  if (status === 401) return stop(code === "token_expired" ? "token_expired" : "unauthorized");
  if (status === 403) return stop(FORBIDDEN.get(code) ?? "client_error");
  if (status === 409 && code === "sync_rejoin_pending") return wait("rejoin_pending");
  if (status === 429) return wait("rate_limited");
  if (status === 503) return wait("backoff");
  return status >= 500 ? wait("server_error") : stop("client_error");
}

function detailOf(http: number, { code, scope, limit }: Record<string, unknown>): StopDetail {
  return {
    http,
    code: isCode(code) ? code : code == null ? "unknown" : "other",
    ...(isCode(scope) && { scope }),
    ...(typeof limit === "number" && Number.isFinite(limit) && { limit }),
  };
}

function secondsOf(value: unknown): number | null {
  return typeof value === "number" && Number.isFinite(value) && value >= 0 ? Math.round(value * 1000) : null;
}

/** The header holds seconds or a date. */
export function parseRetryAfter(header: string | null | undefined, nowMs: number): number | null {
  const text = header?.trim();
  if (!text) return null;
  const seconds = secondsOf(Number(text));
  if (seconds !== null) return seconds;
  const date = Date.parse(text);
  return Number.isNaN(date) ? null : Math.max(0, date - nowMs);
}
