import type { LocalDatabase } from "@/store/core/db";
import { SYNC_TABLES } from "@/store/rules/sync-entities";
import { visitInPieces } from "../../engine/rows-in-pieces";
import { isInitialCandidate } from "../../engine/send/initial-walk";
import { isInitialUploadDone, readSettingsRow } from "../../engine/settings-row";

/** Rows that lie on this device alone. */
export interface UnsentChanges {
  /** The next rounds send them. */
  waiting: number;
  /** Refused by the server for good. */
  refused: number;
}

export async function countUnsentChanges(database: LocalDatabase): Promise<UnsentChanges> {
  const settings = await readSettingsRow(database);
  const { syncRepair: repair, syncInitialAfterRestore, syncEpoch = 0 } = settings ?? {};
  // A server that was set back may lack any of the rows, until a repair has compared them all.
  const isAllSent = isInitialUploadDone(settings) && !repair;
  const rules = {
    afterRestore: repair !== undefined || syncInitialAfterRestore === syncEpoch,
    afterReset: repair?.why === "reset",
  };
  const count = { waiting: 0, refused: 0 };
  for (const table of SYNC_TABLES) {
    await visitInPieces(database, table, (rows) => {
      for (const row of rows) {
        if (row._syncErr !== undefined) count.refused++;
        else if (row._dirty === 1 || (!isAllSent && isInitialCandidate(table, row, rules))) count.waiting++;
      }
    });
  }
  return count;
}
