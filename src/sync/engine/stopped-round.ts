import type { SyncStopReason } from "@/shell/status/sync-status";
import type { PullStats } from "./pull-stats";
import type { StopDetail } from "./send/classify-response";
import type { PushStats, StepFailure } from "./send/push-context";

export interface StoppedRound {
  status: "stopped";
  reason: SyncStopReason;
  /** What was asked for; 0 to go on at once, null for the usual wait. */
  retryAfterMs: number | null;
  step?: "account" | "initial" | "push" | "pull";
  detail: StopDetail;
  /** What was done before. */
  push?: PushStats;
  pull?: PullStats;
}

/** A round ends where one of its steps could not go on. */
export function stoppedRound(
  step: StoppedRound["step"],
  failure: StepFailure,
  done: Pick<StoppedRound, "push" | "pull"> = {},
): StoppedRound {
  return { status: "stopped", ...causeOf(failure), step, ...done };
}

function causeOf(failure: StepFailure): Pick<StoppedRound, "reason" | "retryAfterMs" | "detail"> {
  if (failure === "network")
    return { reason: "backoff", retryAfterMs: null, detail: { http: 0, code: "network" } };
  if (failure === "epoch") return { reason: "backoff", retryAfterMs: 0, detail: { http: 0, code: "epoch" } };
  if (failure.kind === "stop") {
    const { reason, retryAfterMs, detail } = failure;
    return { reason, retryAfterMs, detail };
  }
  return { reason: "client_error", retryAfterMs: null, detail: { http: 0, code: "unexpected_action" } };
}
