import Dexie from "dexie";
import type { LocalDatabase } from "@/store/core/db";
import { groupBy } from "@/store/rules/group-by";
import type { SyncTable } from "@/store/rules/sync-entities";
import { type SyncedRow, syncedTable } from "./synced-row";

/** Rows read at once: a tap of the teacher waits for them, where a whole table would hold it back for seconds. */
const PIECE = 500;

/** A value of one field, or the values of several that have an index together. */
type RowKey = string | string[];

/** All rows of a table in the order of indexed fields. Those with the same values come together. */
export async function* rowsByKey(
  database: LocalDatabase,
  name: SyncTable,
  fields: readonly string[],
  after: RowKey | null = null,
): AsyncGenerator<{ key: RowKey; rows: SyncedRow[] }> {
  const table = syncedTable(database, name);
  const index = fields.length > 1 ? `[${fields.join("+")}]` : fields.join();
  const keyOf = (row: SyncedRow): RowKey => {
    const values = fields.map((field) => String(row[field]));
    return values.length > 1 ? values : values.join();
  };
  let key = after;
  for (;;) {
    const from = table.where(index).above(key ?? Dexie.minKey);
    const piece = await from.limit(PIECE).toArray();
    const groups = [...groupBy(piece, (row) => String(keyOf(row))).values()];
    for (const rows of groups) {
      key = keyOf(rows[0]);
      const mayGoOn = piece.length === PIECE && rows === groups.at(-1);
      yield { key, rows: mayGoOn ? await table.where(index).equals(key).toArray() : rows };
    }
    if (piece.length < PIECE) return;
  }
}
