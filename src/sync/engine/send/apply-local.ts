import type { LocalDatabase } from "@/store/core/db";
import type { RowVersion } from "@/store/core/sync-settings";
import { groupBy } from "@/store/rules/group-by";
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
  const byTable = groupBy(verdicts, ({ table }) => table);
  await database.transaction("rw", [...byTable.keys()], async () => {
    for (const [table, own] of byTable) {
      const judged = new Map(
        own.flatMap(({ rows, code }) => rows.map(({ id, version }) => [id, { version, code }])),
      );
      const stored = await syncedTable(database, table).bulkGet([...judged.keys()]);
      const settled = stored.flatMap((row): SyncedRow[] => {
        const verdict = row && judged.get(row.id);
        if (!verdict || versionOf(row) !== verdict.version) return [];
        if (verdict.code !== undefined) return [refused(row, verdict.code)];
        const { _dirty, ...clean } = row;
        return [clean];
      });
      await syncedTable(database, table).bulkPut(settled);
    }
  });
}
