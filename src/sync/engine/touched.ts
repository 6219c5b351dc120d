import type { RecordTable, SyncTable } from "@/store/rules/sync-entities";
import type { SyncedRow } from "./synced-row";

/** What has to be computed anew after the server's word has replaced rows. */
export interface PullTouched {
  /** Classroom and subject, joined by "|". */
  progress: Set<string>;
  /** Classrooms that changed or got students. */
  classrooms: Set<string>;
  /** Classrooms that got another grade. */
  regraded: Set<string>;
}

export function emptyTouched(): PullTouched {
  return { progress: new Set(), classrooms: new Set(), regraded: new Set() };
}

export function hasTouched({ progress, classrooms }: PullTouched): boolean {
  return progress.size + classrooms.size > 0;
}

/** Whether the progress of subjects depends on these records. */
export function isCounted(table: SyncTable): boolean {
  return table === "lessonContent" || table === "lessonRecords" || table === "skippedTopics";
}

export function noteTouched(
  { progress, classrooms, regraded }: PullTouched,
  table: RecordTable,
  before: SyncedRow | undefined,
  after: SyncedRow,
): void {
  if (table === "lessonRecords" || table === "skippedTopics") {
    for (const { classroomId, subjectId } of before ? [before, after] : [after]) {
      if (typeof classroomId === "string" && typeof subjectId === "string")
        progress.add(`${classroomId}|${subjectId}`);
    }
  }
  // The guard of archived classrooms has to know their students, and those may come long after the classroom.
  if (table === "students" && !before && typeof after.classroomId === "string")
    classrooms.add(after.classroomId);
  if (table !== "classrooms") return;
  classrooms.add(after.id);
  if (before && before.grade !== after.grade) regraded.add(after.id);
}
