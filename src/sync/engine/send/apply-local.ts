import type { LocalDatabase } from "@/store/core/db";
import type { RowVersion } from "@/store/core/sync-settings";
import type { SyncTable } from "@/store/rules/sync-entities";
import { type SyncedRow, syncedTable, versionOf } from "../synced-row";
import type { PlanResult } from "./plan-input";
import type { PushStats } from "./push-context";
import { refused } from "./settle";

interface LocalVerdict {
  table: SyncTable;
  rows: readonly RowVersion[];
  /** Why the rows can't be sent. Without it they need not be. */
  code?: string;
}

/** What a plan leaves out stops waiting. */
export async function applyPlan(
  database: LocalDatabase,
  { rejects, skips }: PlanResult,
  stats: PushStats,
): Promise<void> {
  await applyLocal(database, [...rejects, ...skips]);
  stats.localRejected += rejects.flatMap(({ rows }) => rows).length;
  stats.skipped += skips.flatMap(({ rows }) => rows).length;
}

/** Takes rows out of the queue without the server, unless they were edited meanwhile. */
export async function applyLocal(database: LocalDatabase, verdicts: readonly LocalVerdict[]): Promise<void> {
  if (verdicts.length === 0) return;
  await database.transaction("rw", [...new Set(verdicts.map(({ table }) => table))], async () => {
    for (const { table, rows, code } of verdicts) {
      const stored = await syncedTable(database, table).bulkGet(rows.map(({ id }) => id));
      const settled = stored.flatMap((row, index): SyncedRow[] => {
        if (!row || versionOf(row) !== rows[index]?.version) return [];
        if (code !== undefined) return [refused(row, code)];
        const { _dirty, ...clean } = row;
        return [clean];
      });
      await syncedTable(database, table).bulkPut(settled);
    }
  });
}
