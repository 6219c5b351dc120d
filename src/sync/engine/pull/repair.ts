import type { LocalDatabase } from "@/store/core/db";
import { isInitialUploadDone, readSettingsRow, writeSyncSettings } from "@/store/core/settings-row";
import type { SyncSettings } from "@/store/core/sync-settings";
import { EpochChanged } from "../epoch";
import { rewriteRows, withoutSeq } from "../rows-in-pieces";
import { syncLog } from "../send/sync-log";

/** A higher number makes every device compare all its records with the server's once. */
const REPAIR_VERSION = 1;

type RepairReason = NonNullable<SyncSettings["syncRepair"]>["why"];

/**
 * Begins to fetch everything anew and to upload afterwards what the server lacks. `newGeneration` names the data that
 * the server holds by now, null when it names none. Nothing happens once the local state has left the epoch.
 * Tells how many rows forgot what the server had said of them.
 */
export async function startSyncRepair(
  database: LocalDatabase,
  why: RepairReason,
  newGeneration?: string | null,
  ofEpoch?: number,
): Promise<number> {
  // Not in one transaction: in a large database no tap would be stored for a minute. Where the page dies on the way,
  // the reason for the repair is still there, and the next round begins it again.
  // An unsent row keeps its sequence: the teacher's change was made on top of that version.
  const cleared = await rewriteRows(database, (row) => (row._dirty === 1 ? undefined : withoutSeq(row)));
  await database.transaction("rw", database.appSettings, async () => {
    const current = (await readSettingsRow(database))?.syncEpoch ?? 0;
    if (ofEpoch !== undefined && ofEpoch !== current) return;
    const epoch = current + 1;
    await writeSyncSettings(database, {
      syncCursor: 0,
      syncEpoch: epoch,
      syncRepair: { phase: "pull", epoch, why },
      syncRepairVersion: REPAIR_VERSION,
      syncEchoTrack: undefined,
      ...(newGeneration !== undefined && { syncServerGen: newGeneration ?? undefined }),
    });
  });
  syncLog("repair", { start: 1, cleared }, { why });
  return cleared;
}

/** For a pull that finds a reason for a repair, and goes on with it. Gives the epoch that counts from then on. */
export async function continueAsRepair(database: LocalDatabase, epoch: number): Promise<number> {
  // The next page names the data that are there now.
  await startSyncRepair(database, "reset", null, epoch);
  const repair = (await readSettingsRow(database))?.syncRepair;
  if (repair?.epoch !== epoch + 1) throw new EpochChanged();
  return repair.epoch;
}

/** Everything is fetched: what is still unknown to the server goes up. True when a repair of this epoch has come that far. */
export function beginRepairUpload(database: LocalDatabase, epoch: number): Promise<boolean> {
  return database.transaction("rw", database.appSettings, async () => {
    const row = await readSettingsRow(database);
    const repair = row?.syncRepair;
    if (repair?.phase !== "pull" || repair.epoch !== epoch || row?.syncEpoch !== epoch) return false;
    await writeSyncSettings(database, {
      syncRepair: { ...repair, phase: "upload" },
      syncInitialUploadDone: false,
      syncInitialProgress: undefined,
      syncInitialAfterRestore: epoch,
    });
    return true;
  });
}

/** A device that hasn't uploaded everything yet has nothing to compare. */
export async function checkRepairVersion(database: LocalDatabase): Promise<void> {
  const row = await readSettingsRow(database);
  if ((row?.syncRepairVersion ?? 0) >= REPAIR_VERSION) return;
  if (isInitialUploadDone(row) && !row?.syncRepair) await startSyncRepair(database, "upgrade");
  else await writeSyncSettings(database, { syncRepairVersion: REPAIR_VERSION });
}
