import { updateTime } from "@/store/core/id-plans";
import { isLive } from "@/store/core/ids";
import { SYNC_STATE_FIELDS } from "@/store/core/stamped-writes";
import type { SheetEntry } from "@/store/core/wire";
import type { SheetTable } from "@/store/rules/sync-entities";
import type { SyncedRow } from "./synced-row";

/** What says to which sheet, and to which student on it, a row belongs. */
const KEY_FIELDS: Readonly<Record<SheetTable, readonly string[]>> = {
  attendance: ["classroomId", "studentId", "date"],
  examResults: ["examId", "studentId"],
};

/** What an entry tells of itself; all else in it is the student's. */
const ENTRY_KEYS = ["t", "s", "del", "editedAt", "_untouched"];

/** Of all rows that a student has on a sheet, the one that counts: a live one, the latest, the smallest id. */
export function representative(rows: readonly [SyncedRow, ...SyncedRow[]]): SyncedRow {
  return rows.reduce((best, row) => (beats(row, best) ? row : best));
}

function beats(a: SyncedRow, b: SyncedRow): boolean {
  if (isLive(a) !== isLive(b)) return isLive(a);
  const [timeA, timeB] = [updateTime(a), updateTime(b)];
  return timeA === timeB ? a.id < b.id : timeA > timeB;
}

/** What a student's row tells the other devices. */
export function entryFields(table: SheetTable, row: SyncedRow): Record<string, unknown> {
  return withoutFields(row, [...ownFields(table), "updatedAt", "deletedAt", ...ENTRY_KEYS]);
}

export function pulledEntryFields(entry: SheetEntry): Record<string, unknown> {
  return withoutFields(entry, ENTRY_KEYS);
}

/** The row as an entry wants it. What the entry lacks is gone; what says which row it is stays. */
export function rowFromEntry(
  table: SheetTable,
  base: SyncedRow,
  fields: Readonly<Record<string, unknown>>,
  time: string,
): SyncedRow {
  const own = ownFields(table);
  const kept = Object.entries(base).filter(([name]) => own.includes(name));
  return {
    ...withoutFields(fields, own),
    ...Object.fromEntries(kept),
    id: base.id,
    updatedAt: time,
    deletedAt: null,
  };
}

function ownFields(table: SheetTable): string[] {
  return ["id", "createdAt", "version", ...KEY_FIELDS[table], ...SYNC_STATE_FIELDS];
}

/** A copy without these fields, and without those that have no value. */
export function withoutFields(row: object, names: readonly string[]): Record<string, unknown> {
  return Object.fromEntries(
    Object.entries(row).filter(([name, value]) => value !== undefined && !names.includes(name)),
  );
}
