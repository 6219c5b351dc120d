import type { Table } from "dexie";
import type { LocalDatabase } from "@/store/core/db";
import {
  applyIdPlan,
  type IdMarking,
  type IdPlan,
  type IdPlanStats,
  planDeterministicIds,
  planNaturalDedupe,
} from "@/store/core/id-plans";
import type { DeterministicIdTable, NaturalDedupeTable } from "@/store/core/ids";
import { rowsByKey } from "./rows-by-key";
import { seqOf, versionOf } from "./synced-row";

/** What the server knows of a row travels on as an ordinary change; what it doesn't needs no word. */
export const SERVER_SEEN_MARKING: IdMarking = {
  seqOf,
  isDirty: ({ _dirty }) => _dirty === 1,
  mark: ({ _syncErr, _seq, ...row }, source, seq) => ({
    ...row,
    id: row.id,
    version: versionOf(source) + 1,
    _dirty: 1,
    ...(seq !== undefined && { _seq: seq }),
  }),
  forget: ({ _dirty, _seq, _syncErr, ...row }) => ({ ...row, id: row.id }),
};
const OPTIONS = { marking: SERVER_SEEN_MARKING };

/** In which groups of rows a second one for the same student can stand. */
const GROUPED_BY: Readonly<Record<NaturalDedupeTable, string>> = {
  attendance: "date",
  examResults: "examId",
};

type Statistics = Record<DeterministicIdTable | NaturalDedupeTable, IdPlanStats>;

/**
 * Brings every row to the id that its key computes to, and leaves one live row for each key. Almost always nothing is
 * to be done, so it only reads, the large tables piece by piece, and takes a transaction where it finds something.
 */
export async function applySyncIdPlansForEngine(database: LocalDatabase): Promise<Statistics> {
  return {
    teachers: await rekey(database, "teachers"),
    weeklySchedules: await rekey(database, "weeklySchedules"),
    dailyNotes: await rekey(database, "dailyNotes"),
    skippedTopics: await rekey(database, "skippedTopics"),
    aiResults: await rekey(database, "aiResults"),
    attendance: await dedupe(database, "attendance"),
    examResults: await dedupe(database, "examResults"),
  };
}

async function rekey(database: LocalDatabase, name: DeterministicIdTable): Promise<IdPlanStats> {
  const table = database.table<unknown, string>(name);
  const read = () => table.toArray();
  return settle(table, await read(), read, (rows) => planDeterministicIds(name, rows, OPTIONS));
}

async function dedupe(database: LocalDatabase, name: NaturalDedupeTable): Promise<IdPlanStats> {
  const table = database.table<unknown, string>(name);
  const field = GROUPED_BY[name];
  const total: IdPlanStats = { rows: 0, moved: 0, merged: 0, displaced: 0, orphans: 0 };
  for await (const { key, rows } of rowsByKey(database, name, [field])) {
    const read = () => table.where(field).equals(key).toArray();
    const stats = await settle(table, rows, read, (group) => planNaturalDedupe(name, group, OPTIONS));
    total.rows += stats.rows;
    total.merged += stats.merged;
    total.orphans += stats.orphans;
  }
  return total;
}

async function settle(
  table: Table<unknown, string>,
  seen: readonly unknown[],
  read: () => PromiseLike<unknown[]>,
  makePlan: (rows: readonly unknown[]) => IdPlan,
): Promise<IdPlanStats> {
  const { rewrite, put, stats } = makePlan(seen);
  if (!rewrite && put.length === 0) return stats;
  return table.db.transaction("rw", table, async () => {
    const plan = makePlan(await read());
    await applyIdPlan(table, plan);
    return plan.stats;
  });
}
