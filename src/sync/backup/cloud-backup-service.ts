import { currentTime } from "@/platform/clock";
import { whenIdle } from "@/platform/idle";
import { askForAddresses } from "@/shell/server/ask-for-addresses";
import { BackendError, NetworkError } from "@/shell/server/backend-errors";
import { within } from "@/shell/server/create-backend-request";
import { deviceService } from "@/shell/server/device-service";
import { isFetchPatched, rawFetch } from "@/shell/server/raw-fetch";
import { subscribeRoundSettled } from "@/shell/status/sync-status";
import { db } from "@/store/core/db";
import { now } from "@/store/core/ids";
import { isSyncRunnable } from "@/store/core/settings-row";
import { TeacherError } from "@/store/core/teacher-error";
import { isReadOnlyMode } from "@/store/core/write-guards";
import { repositories } from "@/store/repositories/repositories";
import type { BackupInfo, BackupStatus } from "./backup-answers";
import {
  BackupCryptoError,
  backupChecksum,
  openBackupContainer,
  type PackedBackup,
  sealBackupContainer,
} from "./backup-container";
import { type BackupDrop, decideBackupGuard, writeAutoHold } from "./backup-guard";
import { type BackupCounts, countBackupRows, readBackupHead, validateBackup } from "./backup-payload";
import { packBackup } from "./pack-backup";
import { restoreBackupPayload } from "./restore-backup";

export type CloudBackupError =
  | "read_only"
  | "not_registered"
  | "offline"
  | "too_large"
  | "crypto_unavailable"
  | "corrupted"
  | "upload_failed"
  | "size_mismatch"
  | "service_unavailable"
  | "not_found"
  | "sharp_drop"
  | "unknown";

export type BackupResult<Data> = { ok: true; data: Data } | BackupFailure;
export interface BackupFailure {
  ok: false;
  error: CloudBackupError;
  message?: string;
  /** Whether the message is a sentence that the teacher can do something with. */
  isReadable?: boolean;
  /** Comes with "sharp_drop". */
  drop?: BackupDrop;
}

/** "confirmed": the teacher has seen how little is left here, and wants it to be the latest backup. */
type BackupKind = "auto" | "manual" | "confirmed";

const BETWEEN_BACKUPS_MS = 3 * 24 * 60 * 60_000;
const TRANSFER_MS = 15 * 60_000;

/** Encrypted copies of everything on our server. No operation ever rejects. */
export const cloudBackupService = {
  async lastBackupAt(): Promise<string | undefined> {
    const settings = await repositories.appSettings.getSettings().catch(() => null);
    return settings?.cloudBackupAt;
  },

  backupNow({ acceptDrop = false } = {}): Promise<BackupResult<BackupInfo>> {
    return runOnce(acceptDrop ? "confirmed" : "manual");
  },

  /** Part of every start. Makes a backup when the last one is some days old, and keeps its failures to itself. */
  async maybeRunAuto(): Promise<void> {
    const settings = await repositories.appSettings.getSettings().catch(() => null);
    if (!settings?.onboardingCompleted || !settings.deviceToken) return;
    const age = currentTime().getTime() - Date.parse(settings.cloudBackupAt ?? "");
    // A time to come was written under a wrong clock.
    if (age >= 0 && age < BETWEEN_BACKUPS_MS) return;
    // Until the account's newer records are here, a phone that lay unused for a week would seem emptied.
    if (isSyncRunnable(settings)) await nextRound();
    await runOnce("auto");
  },

  async status(): Promise<BackupResult<BackupStatus>> {
    return withToken(async (token) => {
      const { answer } = await askForAddresses(token, {
        method: "GET",
        path: "/backup/status",
        answer: () => import("./backup-answers").then((answers) => answers.backupStatus),
      });
      return { ok: true, data: answer };
    });
  },

  /** Takes the latest backup where none is named. After a success the page has to be loaded afresh. */
  async restore(backupId?: string): Promise<BackupResult<BackupInfo>> {
    return withToken(async (token) => {
      const { answer, complete } = await askForAddresses(token, {
        method: "POST",
        path: "/backup/download-url",
        body: backupId === undefined ? {} : { backupId },
        answer: () => import("./backup-answers").then((answers) => answers.downloadTicket),
      });
      const { downloadUrl, encryptionKey, ...backup } = answer;
      const { ok, status, content } = await transfer(complete(downloadUrl));
      if (!ok) return fail("not_found", `HTTP ${status}`);
      if (backup.checksum && backup.checksum !== (await backupChecksum(content))) {
        return fail("corrupted", "فایل دانلودشده با نسخه‌ی سرور یکی نیست");
      }
      const payload: unknown = JSON.parse(await openBackupContainer(content, encryptionKey));
      if (!validateBackup(payload)) return fail("corrupted", "ساختار پشتیبان معتبر نیست");
      await restoreBackupPayload(payload);
      return { ok: true, data: backup };
    });
  },
};

/** Ends with the round, however it went: while she has yet to choose between two accounts' records, they still need a copy. */
function nextRound(): Promise<void> {
  return new Promise((resolve) => {
    const stop = subscribeRoundSettled(() => {
      stop();
      resolve();
    });
  });
}

let running: Promise<BackupResult<BackupInfo>> | undefined;

/** Whoever asks meanwhile gets the outcome of the run at hand, whatever its kind. */
function runOnce(kind: BackupKind): Promise<BackupResult<BackupInfo>> {
  if (isReadOnlyMode(db.name)) return Promise.resolve(fail("read_only"));
  running ??= guardedRun(kind)
    .catch(failureOf)
    .finally(() => {
      running = undefined;
    });
  return running;
}

async function guardedRun(kind: BackupKind): Promise<BackupResult<BackupInfo>> {
  // Only what reads many rows takes its turn with other work: an upload may last for minutes.
  const inTurn = kind === "auto" ? whenIdle : <Result>(work: () => Promise<Result>) => work();
  const counts = await inTurn(countBackupRows);
  if (kind !== "confirmed") {
    const verdict = decideBackupGuard(counts, await cloudBackupService.status());
    if (verdict.action === "proceed") {
      writeAutoHold(undefined);
    } else if (verdict.reason === "sharp_drop") {
      if (kind === "auto") writeAutoHold(verdict.comparison);
      return { ...fail("sharp_drop"), drop: verdict.comparison };
    } else if (kind === "auto" || verdict.error !== "not_registered") {
      return fail(verdict.error);
    }
  }
  const token = await deviceService.ensureRegistered();
  if (!token) return fail("not_registered");
  const packed = await inTurn(packBackup);
  return sendBackup(token, packed, counts);
}

async function sendBackup(
  token: string,
  packed: PackedBackup,
  entityCounts: BackupCounts,
): Promise<BackupResult<BackupInfo>> {
  const { packedSize: sizeBytes, compressed } = packed;
  const { appVersion } = await readBackupHead();
  const { answer, complete } = await askForAddresses(token, {
    method: "POST",
    path: "/backup/upload-url",
    body: { sizeBytes, schemaVersion: db.verno, appVersion, entityCounts },
    answer: () => import("./backup-answers").then((answers) => answers.uploadTicket),
  });
  const { uploadUrl, backupId, encryptionKey, maxBytes } = answer;
  if (maxBytes !== undefined && sizeBytes > maxBytes) return fail("too_large");

  const { bytes, checksum } = await sealBackupContainer(packed, encryptionKey);
  const { ok, status, content } = await transfer(complete(uploadUrl), bytes);
  const facts = { sizeBytes, compressed, isFetchPatched: isFetchPatched() };
  if (!ok) {
    const detail = refusalIn(new TextDecoder().decode(content));
    console.error("[backup] آپلود ناموفق", { status, detail, ...facts });
    return fail("upload_failed", detail ? `HTTP ${status} — ${detail}` : `HTTP ${status}`);
  }
  console.info("[backup] آپلود شد", { backupId, ...facts });

  const { answer: backup } = await askForAddresses(token, {
    method: "POST",
    path: "/backup/commit",
    body: { backupId, checksum },
    answer: () => import("./backup-answers").then((answers) => answers.handledBackup),
  });
  await repositories.appSettings.patch({ cloudBackupAt: now() }).catch(() => undefined);
  writeAutoHold(undefined);
  return { ok: true, data: backup };
}

/** Carries a container, and gives up in the end: a stalled transfer would hold back every later backup of this page. */
async function transfer(address: string, bytes?: Uint8Array<ArrayBuffer>) {
  const abort = new AbortController();
  const upload = { method: "PUT", headers: { "Content-Type": "application/octet-stream" }, body: bytes };
  async function exchange() {
    const response = await rawFetch(address, { ...(bytes && upload), signal: abort.signal });
    const { ok, status } = response;
    return { ok, status, content: new Uint8Array(await response.arrayBuffer()) };
  }
  return within(TRANSFER_MS, abort, exchange()).catch((error: Error) => {
    throw new NetworkError(error.message);
  });
}

/** A storage service answers in XML, our own server with a sentence. */
function refusalIn(text: string): string {
  const [code, message] = ["Code", "Message"].map((name) => text.match(`<${name}>([^<]*)</${name}>`)?.[1]);
  if (!code) return text.slice(0, 200);
  return message ? `${code}: ${message}` : code;
}

async function withToken<Data>(
  work: (token: string) => Promise<BackupResult<Data>>,
): Promise<BackupResult<Data>> {
  if (isReadOnlyMode(db.name)) return fail("read_only");
  const token = await deviceService.getToken();
  return token ? work(token).catch(failureOf) : fail("not_registered");
}

function fail(error: CloudBackupError, message?: string): BackupFailure {
  return { ok: false, error, ...(message && { message, isReadable: true }) };
}

const SERVER_CODES: Readonly<Record<string, CloudBackupError>> = {
  backup_too_large: "too_large",
  backup_not_found: "not_found",
  upload_not_found: "not_found",
  storage_not_configured: "service_unavailable",
  size_mismatch: "size_mismatch",
  unauthorized: "not_registered",
};

function failureOf(cause: unknown): BackupFailure {
  const message = cause instanceof Error ? cause.message : "";
  const isReadable = cause instanceof BackendError || cause instanceof TeacherError;
  return { ok: false, error: codeOf(cause), ...(message && { message, isReadable }) };
}

function codeOf(cause: unknown): CloudBackupError {
  if (cause instanceof BackupCryptoError) {
    return cause.code === "crypto_unavailable" ? cause.code : "corrupted";
  }
  if (cause instanceof BackendError) return SERVER_CODES[cause.code] ?? "unknown";
  return cause instanceof NetworkError ? "offline" : "unknown";
}
