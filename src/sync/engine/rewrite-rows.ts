import type { LocalDatabase } from "@/store/core/db";
import { SYNC_TABLES, type SyncTable } from "@/store/rules/sync-entities";
import { visitInPieces } from "./rows-in-pieces";
import { type SyncedRow, syncedTable } from "./synced-row";

/**
 * Passes every row of the synchronised tables to `change`, deleted ones too, and writes plainly what it gives back.
 * To be called inside a transaction over those tables. Tells how many rows were written.
 */
export async function rewriteRows(
  database: LocalDatabase,
  change: (row: SyncedRow, table: SyncTable) => SyncedRow | undefined,
): Promise<number> {
  let written = 0;
  for (const name of SYNC_TABLES) {
    await visitInPieces(database, name, async (rows) => {
      const changed = rows.map((row) => change(row, name)).filter((row) => row !== undefined);
      if (changed.length) await syncedTable(database, name).bulkPut(changed);
      written += changed.length;
    });
  }
  return written;
}

/** Undefined for a row of which the server has never said anything. */
export function withoutSeq({ _seq, ...row }: SyncedRow): SyncedRow | undefined {
  return _seq === undefined ? undefined : row;
}
