import type { LocalDatabase } from "@/store/core/db";
import type { SyncTable } from "@/store/rules/sync-entities";
import { type SyncedRow, syncedTable } from "./synced-row";

const PIECE = 2000;

/**
 * Passes a table's rows to `visit`, some at a time, by id. Outside a transaction the teacher's writes get their turn
 * between two pieces, where a whole year of attendance would hold them back for seconds.
 */
export async function visitInPieces(
  database: LocalDatabase,
  name: SyncTable,
  visit: (rows: SyncedRow[]) => unknown,
): Promise<void> {
  const table = syncedTable(database, name);
  let rows = await table.orderBy("id").limit(PIECE).toArray();
  while (rows.length) {
    await visit(rows);
    const last = rows.at(-1);
    rows = last && rows.length === PIECE ? await table.where("id").above(last.id).limit(PIECE).toArray() : [];
  }
}
