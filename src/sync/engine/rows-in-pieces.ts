import type { LocalDatabase } from "@/store/core/db";
import { SYNC_TABLES, type SyncTable } from "@/store/rules/sync-entities";
import { type SyncedRow, syncedTable } from "./synced-row";

const ROWS_TO_READ = 2000;
/** A tap of the teacher waits until they are written. */
const ROWS_TO_WRITE = 250;

/**
 * Passes every row of the synchronised tables to `change`, deleted ones too, and writes plainly what it gives back.
 * Inside a transaction over those tables it is part of it. Otherwise it takes many short ones, between which the
 * teacher's writes get their turn: whoever calls it so must be able to begin again where the page died.
 * Tells how many rows were written.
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

/** Passes a table's rows to `visit`, some at a time and by id, each time in a transaction of its own. */
export async function visitInPieces(
  database: LocalDatabase,
  name: SyncTable,
  visit: (rows: SyncedRow[]) => Promise<void> | void,
  mode: "r" | "rw" = "rw",
): Promise<void> {
  const table = syncedTable(database, name);
  const size = mode === "r" ? ROWS_TO_READ : ROWS_TO_WRITE;
  let last: string | undefined = "";
  while (last !== undefined) {
    const after: string = last;
    last = await database.transaction(mode, table, async () => {
      const rows = await table.where("id").above(after).limit(size).toArray();
      await visit(rows);
      return rows.length === size ? rows.at(-1)?.id : undefined;
    });
  }
}
