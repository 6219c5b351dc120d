import type { LocalDatabase } from "@/store/core/db";
import { RECORD_TABLES, type SheetTable, SYNC_TABLES, type SyncTable } from "@/store/rules/sync-entities";
import { readSheet, type SyncedRow, syncedTable } from "../synced-row";
import type { PlanInput, SheetRows } from "./plan-input";
import { sheetKeyOf } from "./plan-sheets";
import type { PushContext } from "./push-context";

/** Rows of one table in one pass: a tap of the teacher waits until they are read. */
const MAX_ROWS = 2000;

/** Counts the rows that wait to be sent. Those that were refused wait no more. */
export async function countQueued(database: LocalDatabase): Promise<number> {
  const counts = await Promise.all(SYNC_TABLES.map((table) => countQueuedIn(database, table)));
  return counts.reduce((sum, count) => sum + count, 0);
}

export function countQueuedIn(database: LocalDatabase, table: SyncTable): Promise<number> {
  return marked(database, table).count();
}

/** Reads table by table: what changes in between has another version when the answer comes, and is sent again. */
export async function gatherUnsent({ db, now, limits, epoch }: PushContext): Promise<PlanInput> {
  const records = await Promise.all(
    RECORD_TABLES.map(async (table) => [table, await readUnsent(db, table)] as const),
  );
  const attendance = await gatherSheets(db, "attendance");
  const examResults = await gatherSheets(db, "examResults");
  return {
    records: Object.fromEntries(records),
    sheets: { attendance, examResults },
    examClassroom: await classroomsOfExams(db, examResults.dirty),
    nowIso: new Date(now()).toISOString(),
    limits,
    // The first sign-in raises the epoch to 1, and takes no sequences away.
    hasForgottenSeqs: epoch > 1,
  };
}

async function gatherSheets(database: LocalDatabase, table: SheetTable): Promise<SheetRows> {
  const dirty = await readUnsent(database, table);
  const sheets = new Map(dirty.map((row) => [sheetKeyOf(table, row), row]));
  sheets.delete("");
  const siblings: SyncedRow[] = [];
  for (const row of sheets.values()) siblings.push(...(await readSheet(database, table, row)));
  return { dirty, siblings };
}

export async function classroomsOfExams(
  database: LocalDatabase,
  results: readonly SyncedRow[],
): Promise<Map<string, string>> {
  const exams = await database.exams.bulkGet([...new Set(results.map(({ examId }) => String(examId)))]);
  return new Map(exams.flatMap((exam) => (exam ? [[exam.id, exam.classroomId]] : [])));
}

async function readUnsent(database: LocalDatabase, table: SyncTable): Promise<SyncedRow[]> {
  const rows = await marked(database, table).limit(MAX_ROWS).toArray();
  return rows.filter((row) => row._syncErr === undefined);
}

function marked(database: LocalDatabase, table: SyncTable) {
  return syncedTable(database, table).where("_dirty").equals(1);
}
