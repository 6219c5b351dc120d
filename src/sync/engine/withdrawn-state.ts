import type { LocalDatabase } from "@/store/core/db";
import { isWithdrawn, readSettingsRow, writeSyncSettings } from "@/store/core/settings-row";
import { setReadOnlyMode } from "@/store/core/write-guards";
import { initialUploadAfterSwitch, tablesOfSwitch } from "./account-switch";
import { rewriteRows, withoutSeq } from "./rows-in-pieces";

export interface Withdrawal {
  at: string;
  /** When the server forgets the records; null when it holds none. */
  purgeAfter?: string | null | undefined;
  /** What an answer told counts only in the epoch of its question: the teacher may have returned since. */
  ofEpoch?: number;
}

/**
 * Notes that the account's records leave the server. All stays on this device, and nothing more can be recorded.
 * What was noted first holds: the server counts from there.
 */
export async function applyWithdrawn(
  database: LocalDatabase,
  { at, purgeAfter, ofEpoch }: Withdrawal,
): Promise<void> {
  const isNoted = await database.transaction("rw", database.appSettings, async () => {
    const row = await readSettingsRow(database);
    if (ofEpoch !== undefined && ofEpoch !== (row?.syncEpoch ?? 0)) return false;
    const earlier = isWithdrawn(row) ? row : null;
    await writeSyncSettings(database, {
      syncWithdrawn: true,
      syncWithdrawnAt: earlier?.syncWithdrawnAt ?? at,
      syncPurgeAfter: earlier?.syncPurgeAfter ?? purgeAfter,
    });
    return true;
  });
  if (isNoted) setReadOnlyMode(database.name, true);
}

/** Lets the teacher record again, and sends everything anew. Tells how many rows the server had known. */
export async function clearWithdrawnForRejoin(
  database: LocalDatabase,
  noticeVersion: string,
  { noticeRecordedByServer }: { noticeRecordedByServer: boolean },
): Promise<number> {
  const cleared = await database.transaction("rw", tablesOfSwitch(database), async () => {
    const settings = await readSettingsRow(database);
    const count = await rewriteRows(database, withoutSeq);
    await writeSyncSettings(database, {
      syncWithdrawn: false,
      syncWithdrawnAt: undefined,
      syncPurgeAfter: undefined,
      syncCursor: 0,
      syncEpoch: (settings?.syncEpoch ?? 0) + 1,
      syncPendingBatch: undefined,
      syncLostCount: 0,
      ...initialUploadAfterSwitch("adopt"),
      syncNoticeAckVersion: noticeVersion,
      ...(noticeRecordedByServer && { syncNoticeSentVersion: noticeVersion }),
    });
    return count;
  });
  setReadOnlyMode(database.name, false);
  return cleared;
}
