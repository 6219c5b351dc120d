import type { Table } from "dexie";
import { isLive } from "@/store/core/ids";
import type { BaseEntity } from "@/store/core/records";

/** The live rows of many keys, in the order of the index. One look-up for each key takes a tenth of the time of `anyOf`. */
export function liveRowsOfEach<T extends BaseEntity>(
  table: Table<T, string>,
  index: string,
  keys: readonly string[],
): Promise<T[]> {
  const ordered = [...new Set(keys)].sort();
  return table.db.transaction("r", table, async () => {
    const rows = await Promise.all(ordered.map((key) => table.where(index).equals(key).toArray()));
    return rows.flat().filter(isLive);
  });
}
