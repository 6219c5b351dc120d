import type { LocalDatabase } from "@/store/core/db";
import { accountKeyOf, isInitialUploadDone, isWithdrawn, readSettingsRow } from "@/store/core/settings-row";
import { SYNC_TABLES } from "@/store/rules/sync-entities";
import { visitInPieces, withoutSeq } from "../../engine/rows-in-pieces";
import { isInitialCandidate } from "../../engine/send/initial-walk";

/** Rows that lie on this device alone. */
export interface UnsentChanges {
  /** The next rounds send them. */
  waiting: number;
  /** Refused by the server for good. */
  refused: number;
}

/** `isAccountGone`: the server says that it was deleted. */
export async function countUnsentChanges(
  database: LocalDatabase,
  isAccountGone = false,
): Promise<UnsentChanges> {
  const settings = await readSettingsRow(database);
  const { syncRepair: repair, syncInitialAfterRestore, syncEpoch = 0, syncAccountId = null } = settings ?? {};
  // Then the server has none of the rows to give back, whatever it has said of them.
  const isLastCopy = isAccountGone || isWithdrawn(settings) || accountKeyOf(settings) !== syncAccountId;
  // A server that was set back may lack any of the rows, until a repair has compared them all.
  const isAllSent = isInitialUploadDone(settings) && !repair && !isLastCopy;
  const rules = {
    afterRestore: isLastCopy || repair !== undefined || syncInitialAfterRestore === syncEpoch,
    afterReset: repair?.why === "reset",
  };
  const count = { waiting: 0, refused: 0 };
  for (const table of SYNC_TABLES) {
    await visitInPieces(database, table, (rows) => {
      for (const row of rows) {
        const known = isLastCopy ? (withoutSeq(row) ?? row) : row;
        if (row._syncErr !== undefined) count.refused++;
        else if (row._dirty === 1 || (!isAllSent && isInitialCandidate(table, known, rules))) count.waiting++;
      }
    });
  }
  return count;
}
