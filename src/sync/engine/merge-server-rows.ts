import { revertedToOriginal } from "@/content/model/reverted-to-original";
import { isTeacherOwned } from "@/content/model/topic-ownership";
import { orderFromFullPayload, orderFromOrderOnly } from "@/content/packages/plan-orders";
import { isLive, now } from "@/store/core/ids";
import type { LessonContent } from "@/store/core/records";
import { LOCAL_ONLY_FIELDS, SYNC_STATE_FIELDS } from "@/store/core/stamped-writes";
import type { RecordPayload, RecordWinner, SheetEntry } from "@/store/core/wire";
import { createId } from "@/store/rules/create-id";
import type { RecordTable, SheetTable } from "@/store/rules/sync-entities";
import { pulledEntryFields, representative, rowFromEntry, withoutFields } from "./sheet-rows";
import { asSynced, isTopicRow, type SyncedRow, type TopicRow, versionOf } from "./synced-row";

/* How what the server holds becomes rows of this device. They are written plainly: a stamped one would travel back. */

/** Null when there is nothing to store. The given time is for a deletion that doesn't tell its own. */
export function mergeServerRecord(
  table: RecordTable,
  id: string,
  local: SyncedRow | undefined,
  { deleted, payload, t }: RecordWinner,
  seq: number,
  time: string,
): SyncedRow | null {
  if (deleted || !payload) {
    if (!local) return null;
    const row = deletedRow(local, seq, timeOf(t) ?? time);
    // The time in which she can bring a classroom back begins when it vanishes here.
    return table === "classrooms" && isLive(local) ? { ...row, updatedAt: now() } : row;
  }
  if (table !== "lessonContent") return { ...rowFromRecord(table, local, payload), id, _seq: seq };
  if (payload.orderOnly) return isTopicRow(table, local) ? reordered(local, payload, seq) : null;

  const { teacherPlanOrder: _, ...fields } = rowFromRecord(table, local, payload);
  const order = orderFromFullPayload(payload);
  return { ...fields, ...(order !== null && { teacherPlanOrder: order }), id, _seq: seq };
}

/** What the payload lacks is gone, but for what belongs to this device alone. */
function rowFromRecord(
  table: RecordTable,
  local: SyncedRow | undefined,
  payload: RecordPayload,
): Record<string, unknown> {
  const ours = (LOCAL_ONLY_FIELDS[table] ?? []).map((name) => [name, local?.[name] ?? false]);
  return {
    ...withoutFields(payload, ["id", "version", "deletedAt", "orderOnly", ...SYNC_STATE_FIELDS]),
    ...Object.fromEntries(ours),
    version: local ? versionOf(local) + 1 : 1,
    deletedAt: null,
  };
}

/** Another device has undone the teacher's edits of this topic. */
export function isRevertReplay(local: LessonContent | undefined, payload: RecordPayload | null): boolean {
  return Boolean(payload?.orderOnly && local?.originalSnapshot && isTeacherOwned(local));
}

function reordered(topic: TopicRow, payload: RecordPayload, seq: number): SyncedRow {
  const order = orderFromOrderOnly(payload);
  return {
    ...asSynced(isRevertReplay(topic, payload) ? revertedToOriginal(topic) : topic, seq),
    version: versionOf(topic) + 1,
    ...(order !== null && { teacherPlanOrder: order }),
  };
}

interface StudentOnSheet {
  table: SheetTable;
  /** The day and its classroom, or the exam. */
  header: Readonly<Record<string, unknown>>;
  studentId: string;
}

/** The rows to store for what a student has on a sheet. `rows` are all that stand here for her. */
export function mergeServerEntry(
  { table, header, studentId }: StudentOnSheet,
  rows: readonly SyncedRow[],
  entry: SheetEntry,
  makeId: () => string = createId,
): SyncedRow[] {
  const seq = typeof entry.s === "number" ? entry.s : 0;
  const time = timeOf(entry.t) ?? now();
  if (entry.del) return rows.map((row) => deletedRow(row, seq, time));

  const fields = pulledEntryFields(entry);
  const [first, ...others] = rows;
  if (!first) {
    const { classroomId, date, examId } = header;
    const key = table === "attendance" ? { classroomId, date } : { examId };
    const base = { ...key, studentId, id: makeId(), createdAt: time, version: 1 };
    return [{ ...rowFromEntry(table, base, fields, time), _seq: seq }];
  }
  const chosen = representative([first, ...others]);
  return rows.map((row) =>
    row === chosen
      ? { ...asSynced(rowFromEntry(table, row, fields, time), seq), version: versionOf(row) + 1 }
      : asSynced(row, seq),
  );
}

function deletedRow(row: SyncedRow, seq: number, time: string): SyncedRow {
  if (!isLive(row)) return asSynced(row, seq);
  return { ...asSynced(row, seq), deletedAt: time, updatedAt: time, version: versionOf(row) + 1 };
}

function timeOf(milliseconds: unknown): string | undefined {
  return typeof milliseconds === "number" ? new Date(milliseconds).toISOString() : undefined;
}
