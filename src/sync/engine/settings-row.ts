import type { LocalDatabase } from "@/store/core/db";
import type { AppSettings, SyncSettings } from "@/store/core/records";

type SettingsRow = AppSettings | null | undefined;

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

export function isPhoneBound(row: SettingsRow): boolean {
  return Boolean(row?.phone?.trim());
}

/** The account's records on the server are withdrawn, and this device may only be read. */
export function isWithdrawn(row: SettingsRow): boolean {
  return row?.syncWithdrawn === true;
}
