import { currentTime } from "@/platform/clock";
import type { SyncStopReason } from "@/shell/status/sync-status";
import type { LocalDatabase } from "@/store/core/db";
import type { AppSettings } from "@/store/core/records";
import {
  accountKeyOf,
  isInitialUploadDone,
  isSyncRunnable,
  NOTICE_VERSION,
  readSettingsRow,
} from "@/store/core/settings-row";
import type { PullContext } from "./pull/ask-server";
import { SYNC_ENTITY_SETS } from "./pull/known-entities";
import { pullAll } from "./pull/pull-all";
import { withSyncPaused } from "./round-tracking";
import { stopSyncEngine } from "./scheduler";
import { parseRetryAfter } from "./send/classify-response";
import { syncLog } from "./send/sync-log";
import { type SyncAnswer, SyncNetworkError, type SyncTransport } from "./send/transport";
import { PAGE_SIZE, type SyncRoundOptions } from "./sync-round";
import { applyWithdrawn, clearWithdrawnForRejoin } from "./withdrawn-state";

/* The teacher takes her records off the server, or brings them back. Nothing changes here unless the server agrees. */

export type AccountActionError =
  "not_registered" | "offline" | "unauthorized" | "account_deleted" | "phone_required" | "busy" | "server";
export interface FailedAction {
  ok: false;
  error: AccountActionError;
}

const RETRY_MS = 2000;
/** After these it may be tried again. "backoff" also means that the server was just set back to a copy, and all is fetched anew. */
const PASSING: readonly SyncStopReason[] = ["backoff", "rate_limited", "rejoin_pending"];
const fail = (error: AccountActionError): FailedAction => ({ ok: false, error });

interface WithdrawOptions {
  now?: () => number;
  afterPull?: SyncRoundOptions["afterPull"];
}

export async function withdrawSync(
  database: LocalDatabase,
  transport: SyncTransport | null,
  { now = () => currentTime().getTime(), afterPull }: WithdrawOptions = {},
): Promise<{ ok: true; purgeAfter: string | null } | FailedAction> {
  if (!transport) return fail("not_registered");
  const obstacle = await fetchTheRest({ db: database, transport, now, afterPull });
  if (obstacle) return fail(obstacle);
  const answer = await reach(() => transport.withdraw());
  if (!answer) return fail("offline");
  // An account that the server has never stored has nothing to delete there.
  const isLocal = answer.status === 403 && codeOf(answer) === "sync_not_enabled";
  if (answer.status !== 200 && !isLocal) return fail(errorOf(answer));

  const { withdrawnAt, purgeAfter = null } = (!isLocal && answer.json) || {};
  await applyWithdrawn(database, { at: withdrawnAt ?? new Date(now()).toISOString(), purgeAfter });
  stopSyncEngine();
  syncLog("withdraw", { local: purgeAfter === null ? 1 : 0 });
  return { ok: true, purgeAfter };
}

/**
 * What the server alone holds has to come here before it is deleted there. Nothing more goes up. Tells why it has to be
 * tried again. A server that refuses for good doesn't keep her from withdrawing.
 */
async function fetchTheRest(
  round: SyncRoundOptions & Pick<PullContext, "transport" | "now">,
): Promise<AccountActionError | undefined> {
  // The first upload may take long, and she needn't wait for what is deleted at once.
  if (!mayFetch(await readSettingsRow(round.db))) return undefined;
  return withSyncPaused(async () => {
    const settings = await readSettingsRow(round.db);
    if (!mayFetch(settings)) return undefined;
    const epoch = settings?.syncEpoch ?? 0;
    const pulled = await pullAll({ ...round, epoch, entities: SYNC_ENTITY_SETS, pageSize: PAGE_SIZE });
    if (pulled.stats.applied > 0) await round.afterPull?.(pulled.touched);
    if (pulled.ok) return undefined;
    const { action } = pulled;
    // Another tab has stored a part of it meanwhile, and may never fetch the rest.
    if (action === "epoch") return fetchTheRest(round);
    if (action === "network") return "offline";
    return action.kind === "stop" && PASSING.includes(action.reason) ? "busy" : undefined;
  });
}

/** Before the first upload is done the account's rows would replace those that lie here. */
function mayFetch(settings: AppSettings | null): boolean {
  const isBound = isSyncRunnable(settings) && accountKeyOf(settings) === settings?.syncAccountId;
  return isBound && isInitialUploadDone(settings);
}

interface RejoinOptions {
  now?: () => number;
  sleep?: (ms: number) => Promise<unknown>;
  maxWaitMs?: number;
}

/** Whoever calls this starts the scheduler afterwards: its next round uploads everything. */
export async function rejoinSync(
  database: LocalDatabase,
  transport: SyncTransport | null,
  { now = () => currentTime().getTime(), sleep = wait, maxWaitMs = 55_000 }: RejoinOptions = {},
): Promise<{ ok: true; server: "cleared" | "none"; clearedSeq: number } | FailedAction> {
  const deadline = now() + maxWaitMs;
  if (!transport) return fail("not_registered");
  let answer = await reach(() => transport.rejoin(NOTICE_VERSION));
  while (answer?.status === 202) {
    // The server still deletes what it held before.
    const waitMs = parseRetryAfter(answer.headers.retryAfter, now()) ?? RETRY_MS;
    if (now() + waitMs > deadline) return fail("busy");
    await sleep(waitMs);
    answer = await reach(() => transport.rejoin(NOTICE_VERSION));
  }
  if (!answer) return fail("offline");
  const isCleared = answer.status === 200;
  const wasClear =
    (answer.status === 409 && codeOf(answer) === "sync_not_withdrawn") ||
    (answer.status === 403 && codeOf(answer) === "sync_not_enabled");
  if (!isCleared && !wasClear) return fail(errorOf(answer));

  const clearedSeq = await clearWithdrawnForRejoin(database, NOTICE_VERSION, {
    noticeRecordedByServer: isCleared,
  });
  syncLog("rejoin", { server: isCleared ? 1 : 0, clearedSeq });
  return { ok: true, server: isCleared ? "cleared" : "none", clearedSeq };
}

const wait = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));

/** Null when no server was reached. */
async function reach<Body>(call: () => Promise<SyncAnswer<Body>>): Promise<SyncAnswer<Body> | null> {
  try {
    return await call();
  } catch (error) {
    if (error instanceof SyncNetworkError) return null;
    throw error;
  }
}

function codeOf({ json }: SyncAnswer<unknown>): string | undefined {
  return json?.error?.code;
}

function errorOf(answer: SyncAnswer<unknown>): AccountActionError {
  const code = codeOf(answer);
  if (answer.status === 401) return "unauthorized";
  if (code === "account_deleted" || code === "phone_required") return code;
  return [429, 503, 409].includes(answer.status) ? "busy" : "server";
}
