import Dexie from "dexie";
import { isTeacherOwned } from "@/content/model/topic-ownership";
import type { LocalDatabase } from "@/store/core/db";
import { isLive } from "@/store/core/ids";
import type { InitialUploadProgress } from "@/store/core/sync-settings";
import type { SyncTable } from "@/store/rules/sync-entities";
import { groupBy } from "../group-by";
import { isTopicRow, readSheet, type SyncedRow, syncedTable } from "../synced-row";
import { hasNaturalId } from "./plan-changes";

/** Stored positions count in this list, so it can't change. */
const WALK: readonly SyncTable[] = [
  "teachers",
  "classrooms",
  "students",
  "exams",
  "examResults",
  "attendance",
  "weeklySchedules",
  "lessonContent",
  "lessonRecords",
  "skippedTopics",
  "homework",
  "studentNotes",
  "dailyNotes",
  "classroomQuestions",
  "parentMessages",
  "parentMeetings",
  "aiResults",
  "mergedSessions",
];

export type WalkPosition = Pick<InitialUploadProgress, "tableIndex" | "lastKey">;

export const INITIAL_START: WalkPosition = { tableIndex: 0, lastKey: null };
/** The position after the last table. */
export const INITIAL_COMPLETE: WalkPosition = { tableIndex: WALK.length, lastKey: null };

export function isWalkComplete({ tableIndex }: WalkPosition): boolean {
  return tableIndex >= WALK.length;
}

/** Whether the first upload to an account takes the row. After a restore, what was deleted in the backup stays where it is. */
export function isInitialCandidate(
  table: SyncTable,
  row: SyncedRow,
  { afterRestore }: { afterRestore: boolean },
): boolean {
  if (row._seq !== undefined || row._syncErr !== undefined) return false;
  const isMarked = row._dirty === 1;
  if (afterRestore && !isLive(row) && !isMarked) return false;
  if (table === "attendance" || table === "examResults") return true;
  if (!isLive(row) && !hasNaturalId(table)) return false;
  // Every device gets the official topics with their package.
  return (
    !isTopicRow(table, row) || isMarked || isTeacherOwned(row) || typeof row.teacherPlanOrder === "number"
  );
}

/** What is done at one go: a row, or all rows of a day or an exam. */
export interface WalkStep {
  table: SyncTable;
  rows: SyncedRow[];
  position: WalkPosition;
}

/** Rows read at once: a tap of the teacher waits for them. */
const PIECE = 500;

/** All rows after a position. */
export async function* walk(database: LocalDatabase, { tableIndex, lastKey }: WalkPosition) {
  for (const [index, table] of [...WALK.entries()].slice(tableIndex)) {
    yield* walkTable(database, table, index, index === tableIndex ? lastKey : null);
  }
}

async function* walkTable(
  database: LocalDatabase,
  table: SyncTable,
  tableIndex: number,
  after: WalkPosition["lastKey"],
): AsyncGenerator<WalkStep> {
  let lastKey = after;
  for (;;) {
    const piece = await syncedTable(database, table)
      .where(INDEX[table] ?? ":id")
      .above(lastKey ?? Dexie.minKey)
      .limit(PIECE)
      .toArray();
    const steps = [...groupBy(piece, (row) => String(keyOf(table, row))).values()];
    for (const rows of steps) {
      lastKey = keyOf(table, rows[0]);
      const position = { tableIndex, lastKey };
      const isSheet = table === "attendance" || table === "examResults";
      const mayBeCut = isSheet && piece.length === PIECE && rows === steps.at(-1);
      yield { table, position, rows: mayBeCut ? await readSheet(database, table, rows[0]) : rows };
    }
    if (piece.length < PIECE) return;
  }
}

const INDEX: Partial<Record<SyncTable, string>> = {
  attendance: "[classroomId+date]",
  examResults: "examId",
};

function keyOf(
  table: SyncTable,
  { id, classroomId, date, examId }: SyncedRow,
): NonNullable<WalkPosition["lastKey"]> {
  if (table === "attendance") return [String(classroomId), String(date)];
  return table === "examResults" ? String(examId) : id;
}
