import { currentTime } from "@/platform/clock";
import type { LocalDatabase } from "@/store/core/db";
import {
  isNoticePending,
  isPhoneBound,
  isWithdrawn,
  NOTICE_VERSION,
  readSettingsRow,
  writeSyncSettings,
} from "@/store/core/settings-row";
import { askServer } from "./pull/ask-server";
import { stopSyncEngine } from "./scheduler";
import type { SyncStop } from "./send/classify-response";
import { syncLog } from "./send/sync-log";
import type { SyncTransport } from "./send/transport";
import { applyWithdrawn } from "./withdrawn-state";

/* The teacher's consent to having her records on the server. It counts at once; the server is told as soon as it can be. */

export type NoticeOutcome =
  | "not_pending"
  | "withdrawn"
  | "waiting_phone"
  | "cooldown"
  | "not_registered"
  | "offline"
  | "sent"
  | "deferred";

const MINUTE = 60_000;
const HOUR = 60 * MINUTE;
const DAY = 24 * HOUR;

const running = new Map<string, Promise<NoticeOutcome>>();

/** Tells the server of the consent, unless that is done or has to wait. Calls that meet make one request. */
export function flushPendingNotice(
  database: LocalDatabase,
  transport: SyncTransport | null,
  now = () => currentTime().getTime(),
): Promise<NoticeOutcome> {
  const current = running.get(database.name);
  if (current) return current;
  const flush = flushNotice(database, transport, now).finally(() => running.delete(database.name));
  running.set(database.name, flush);
  return flush;
}

async function flushNotice(
  database: LocalDatabase,
  transport: SyncTransport | null,
  now: () => number,
): Promise<NoticeOutcome> {
  const row = await readSettingsRow(database);
  if (!isNoticePending(row)) return "not_pending";
  if (isWithdrawn(row)) return "withdrawn";
  if (!isPhoneBound(row)) return "waiting_phone";
  const rest = (row?.syncNoticeRetryAt ?? 0) - now();
  // No wait is longer: where more is left, the clock has been put back.
  if (rest > 0 && rest <= DAY) return "cooldown";
  if (!transport) return "not_registered";

  const asked = await askServer({ now }, () => transport.notice(NOTICE_VERSION));
  if (!("failure" in asked)) {
    await writeSyncSettings(database, {
      syncNoticeSentVersion: NOTICE_VERSION,
      syncNoticeRetryAt: undefined,
    });
    syncLog("notice", { sent: 1 });
    return "sent";
  }
  const { failure } = asked;
  if (typeof failure === "string") return "offline";
  const stop = failure.kind === "stop" ? failure : undefined;
  if (stop?.reason === "sync_withdrawn") {
    await applyWithdrawn(database, { at: new Date(now()).toISOString(), ofEpoch: row?.syncEpoch ?? 0 });
    stopSyncEngine();
    return "withdrawn";
  }
  const waitMs = waitAfter(stop);
  await writeSyncSettings(database, { syncNoticeRetryAt: now() + waitMs });
  syncLog("notice", { sent: 0, status: stop?.detail.http, waitMs });
  return "deferred";
}

function waitAfter(stop: SyncStop | undefined): number {
  switch (stop?.reason ?? "client_error") {
    case "not_enabled":
    case "phone_required":
      return 6 * HOUR;
    case "client_error":
      return DAY;
    default:
      return Math.min(DAY, Math.max(MINUTE, stop?.retryAfterMs ?? 0));
  }
}
