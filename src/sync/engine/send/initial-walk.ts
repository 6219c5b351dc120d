import { isTeacherOwned } from "@/content/model/topic-ownership";
import type { LocalDatabase } from "@/store/core/db";
import { isLive } from "@/store/core/ids";
import type { InitialUploadProgress } from "@/store/core/sync-settings";
import type { SyncTable } from "@/store/rules/sync-entities";
import { rowsByKey } from "../rows-by-key";
import { isTopicRow, type SyncedRow } from "../synced-row";
import { hasNaturalId } from "./plan-changes";

/** Stored positions count in this list, so its order stays, and a new kind comes at its end. */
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

export interface CandidateRules {
  /** What was deleted in the backup stays where it is. */
  afterRestore: boolean;
  /** The server has lost what it was told since some day, deletions too: without them what was deleted comes back. */
  afterReset?: boolean;
}

/** Whether the first upload to an account takes the row. */
export function isInitialCandidate(
  table: SyncTable,
  row: SyncedRow,
  { afterRestore, afterReset = false }: CandidateRules,
): boolean {
  if (row._seq !== undefined || row._syncErr !== undefined) return false;
  const isMarked = row._dirty === 1;
  if (afterReset && !isLive(row)) return true;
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

/** All rows after a position. */
export async function* walk(database: LocalDatabase, from: WalkPosition): AsyncGenerator<WalkStep> {
  for (const [tableIndex, table] of WALK.entries()) {
    if (tableIndex < from.tableIndex) continue;
    const after = tableIndex === from.tableIndex ? from.lastKey : null;
    for await (const { key, rows } of rowsByKey(database, table, KEY_FIELDS[table] ?? ["id"], after)) {
      yield { table, rows, position: { tableIndex, lastKey: key } };
    }
  }
}

const KEY_FIELDS: Partial<Record<SyncTable, readonly string[]>> = {
  attendance: ["classroomId", "date"],
  examResults: ["examId"],
};
