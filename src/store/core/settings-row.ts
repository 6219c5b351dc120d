import type { LocalDatabase } from "./db";
import type { AppSettings } from "./records";
import type { SyncSettings } from "./sync-settings";

type SettingsRow = AppSettings | null | undefined;

/** The notice about records on the server that a teacher has to accept before any travel there. */
export const NOTICE_VERSION = "1405-2";

export async function readSettingsRow(database: LocalDatabase): Promise<AppSettings | null> {
  return (await database.appSettings.toCollection().first()) ?? null;
}

/**
 * Writes into the row as it stands, without a new version; a field given without a value is removed.
 * Where the read and the write must hold together, the caller wraps both in a transaction.
 */
export async function writeSyncSettings(
  database: LocalDatabase,
  fields: Partial<SyncSettings>,
): Promise<void> {
  const row = await readSettingsRow(database);
  if (row) await database.appSettings.update(row.id, fields);
}

/**
 * The progress of all subjects has to be counted anew. Belongs into the transaction that stores fetched topics or
 * fetched records of teaching: a page may go before it has counted them.
 */
export async function forgetProgressCheck(database: LocalDatabase): Promise<void> {
  const row = await readSettingsRow(database);
  if (row?.progressCheckedDate) await database.appSettings.update(row.id, { progressCheckedDate: undefined });
}

/** The teacher has accepted the notice. The server is told by the next `sendPendingNotice`. */
export function acknowledgeNotice(database: LocalDatabase): Promise<void> {
  return writeSyncSettings(database, { syncNoticeAckVersion: NOTICE_VERSION, syncNoticeRetryAt: undefined });
}

/** The account that the bound phone number leads to. */
export function accountKeyOf(row: SettingsRow): string | null {
  const phone = row?.phone?.trim();
  return phone ? `phone:${phone}` : null;
}

export function isPhoneBound(row: SettingsRow): boolean {
  return accountKeyOf(row) !== null;
}

export function isNoticeAcknowledged(row: SettingsRow): boolean {
  return row?.syncNoticeAckVersion === NOTICE_VERSION;
}

/** The teacher has accepted the notice, and the server hasn't recorded it yet. */
export function isNoticePending(row: SettingsRow): boolean {
  return isNoticeAcknowledged(row) && row?.syncNoticeSentVersion !== NOTICE_VERSION;
}

/** The account's records on the server are withdrawn, and this device may only be read. */
export function isWithdrawn(row: SettingsRow): boolean {
  return row?.syncWithdrawn === true;
}

export function isInitialUploadDone(row: SettingsRow): boolean {
  return row?.syncInitialUploadDone === true;
}

export function isSyncRunnable(row: SettingsRow): boolean {
  return !isWithdrawn(row) && isNoticeAcknowledged(row) && isPhoneBound(row);
}

/** A teacher who signed in before there was a notice has yet to see it. */
export function needsLegacyNotice(row: SettingsRow): boolean {
  return isPhoneBound(row) && !isNoticeAcknowledged(row) && !isWithdrawn(row);
}

export function needsPhoneBanner(row: SettingsRow): boolean {
  return !isPhoneBound(row) && !isWithdrawn(row);
}
