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
  const isFirstUploadDone = isInitialUploadDone(settings);
  const rules = {
    afterRestore: settings?.syncInitialAfterRestore === (settings?.syncEpoch ?? 0),
    afterReset: settings?.syncRepair?.why === "reset",
  };
  const count = { waiting: 0, refused: 0 };
  for (const table of SYNC_TABLES) {
    await visitInPieces(database, table, (rows) => {
      for (const row of rows) {
        if (row._syncErr !== undefined) count.refused++;
        else if (row._dirty === 1 || (!isFirstUploadDone && isInitialCandidate(table, row, rules)))
          count.waiting++;
      }
    });
  }
  return count;
}
