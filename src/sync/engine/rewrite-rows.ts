import type { LocalDatabase } from "@/store/core/db";
import type { SyncedEntity } from "@/store/core/records";
import { SYNC_TABLES, type SyncTable } from "@/store/rules/sync-entities";

/** As many rows as are held in memory at once. */
const PIECE = 2000;

/**
 * Passes every row of the synchronised tables to `change`, deleted ones too, and writes plainly what it gives back.
 * To be called inside a transaction over those tables. Tells how many rows were written.
 */
export async function rewriteRows(
  database: LocalDatabase,
  change: (row: SyncedEntity, table: SyncTable) => SyncedEntity | undefined,
): Promise<number> {
  let written = 0;
  for (const name of SYNC_TABLES) {
    const table = database.table<SyncedEntity, string>(name);
    let rows = await table.orderBy("id").limit(PIECE).toArray();
    while (rows.length) {
      const changed = rows.map((row) => change(row, name)).filter((row) => row !== undefined);
      if (changed.length) await table.bulkPut(changed);
      written += changed.length;
      const last = rows.at(-1);
      const isLastPiece = !last || rows.length < PIECE;
      rows = isLastPiece ? [] : await table.where("id").above(last.id).limit(PIECE).toArray();
    }
  }
  return written;
}

/** Undefined for a row of which the server has never said anything. */
export function withoutSeq(row: SyncedEntity): SyncedEntity | undefined {
  if (row._seq === undefined) return undefined;
  const { _seq, ...rest } = row;
  return rest;
}
