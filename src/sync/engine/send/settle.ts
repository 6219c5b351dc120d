import { isLive } from "@/store/core/ids";
import type { RecordRef, SheetRef } from "@/store/core/sync-settings";
import type { RecordVerdict, SheetVerdict } from "@/store/core/wire";
import { editedAt } from "../edit-time";
import { mergeServerEntry, mergeServerRecord } from "../merge-server-rows";
import { asSynced, type SyncedRow, versionOf } from "../synced-row";

/** What became of a sent row, or of what a student has on a sent sheet. */
export interface Settled {
  outcome?: "applied" | "lost" | "rejected";
  /** To be written. */
  rows: SyncedRow[];
}

const UNSETTLED: Settled = { rows: [] };

export interface AnswerTimes {
  /** Of the answer, for a deletion that doesn't tell its own. */
  time: string;
  /** The server's clock minus this device's. */
  clockSkewMs: number;
  /** When a backup was restored that is on its way there. */
  restoredAt: string | undefined;
}

export function settleRecord(
  { table, row: sent }: RecordRef,
  row: SyncedRow | undefined,
  { id, status, seq, winner, code }: RecordVerdict,
  times: AnswerTimes,
): Settled {
  if (!row || id !== sent.id) return UNSETTLED;
  const isUnchanged = versionOf(row) === sent.version;
  if (status === "rejected") return { outcome: status, rows: isUnchanged ? [refused(row, code)] : [] };
  if (typeof seq !== "number") return UNSETTLED;
  if (status === "applied") return { outcome: status, rows: [answered(row, isUnchanged, seq)] };
  if (!winner) return UNSETTLED;
  if (isUnchanged) {
    if (winner.deleted && isBroughtBack(row, winner.t, times)) return { rows: [undeleted(row, seq, times)] };
    const merged = mergeServerRecord(table, row.id, row, winner, seq, times.time);
    return { outcome: status, rows: merged ? [merged] : [] };
  }
  // This device hasn't seen the winner, so its sequence would make an older edit look like a reply to it.
  // 0 says that the server knows the row all the same.
  return { outcome: status, rows: row._seq === undefined ? [{ ...row, _seq: 0 }] : [] };
}

/** `onSheet` are all rows of that sheet; they are needed only where an entry has lost. */
export function settleStudent(
  { table, students }: SheetRef,
  studentId: string,
  rows: readonly SyncedRow[],
  onSheet: readonly SyncedRow[],
  { status, seq, winners, code }: SheetVerdict,
  times: AnswerTimes,
): Settled {
  const sent = new Map(students[studentId]?.rows.map(({ id, version }) => [id, version]));
  const isUnchanged = (row: SyncedRow) => versionOf(row) === sent.get(row.id);
  if (status === "rejected") {
    const waiting = rows.filter((row) => isUnchanged(row) && row._dirty === 1);
    return { outcome: status, rows: waiting.map((row) => refused(row, code)) };
  }
  if (typeof seq !== "number") return UNSETTLED;
  const winner = status === "partial" ? winners?.[studentId] : undefined;
  if (!winner) return { outcome: "applied", rows: rows.map((row) => answered(row, isUnchanged(row), seq)) };

  const [first] = rows;
  // A row that she has got there since counts as an edit: beside the winner it would be a second one for the day.
  const isEdited =
    !rows.every(isUnchanged) ||
    onSheet.some((row) => row._dirty === 1 && row.studentId === studentId && !sent.has(row.id));
  if (!first || isEdited) return { outcome: "lost", rows: [] };
  if (winner.del && rows.some((row) => isBroughtBack(row, winner.t, times)))
    return { rows: rows.map((row) => undeleted(row, seq, times)) };
  return { outcome: "lost", rows: mergeServerEntry({ table, header: first, studentId }, rows, winner) };
}

/** What a backup has brought back outlives its deletion from before. */
function isBroughtBack(
  row: SyncedRow,
  deletedAt = 0,
  { restoredAt = "", clockSkewMs }: AnswerTimes,
): boolean {
  return isLive(row) && deletedAt < Date.parse(restoredAt) + clockSkewMs;
}

/** Goes up once more, as an edit of the deletion. With its old time it would lose to a device that sends that anew. */
function undeleted(row: SyncedRow, seq: number, { time, restoredAt = time }: AnswerTimes): SyncedRow {
  return { ...row, updatedAt: editedAt(row, { nowIso: time, restoredAt }), _dirty: 1, _seq: seq };
}

/** A row that was edited meanwhile stays marked, and goes up again as a reply to what was sent. */
function answered(row: SyncedRow, isUnchanged: boolean, seq: number): SyncedRow {
  return isUnchanged ? asSynced(row, seq) : { ...row, _seq: seq };
}

export function refused({ _dirty, ...row }: SyncedRow, code = "rejected"): SyncedRow {
  return { ...row, _syncErr: code };
}
