import { isLive } from "@/store/core/ids";
import type { SheetRef } from "@/store/core/sync-settings";
import type { SheetEntry, SheetPatch } from "@/store/core/wire";
import { groupBy } from "@/store/rules/group-by";
import { type SheetTable, SYNC_ID_PATTERN } from "@/store/rules/sync-entities";
import { compareText } from "@/store/rules/text-order";
import { isDateText, isNonEmptyText } from "@/store/rules/untrusted";
import { editedAt } from "../edit-time";
import { entryFields, representative } from "../sheet-rows";
import { type SyncedRow, seqOf, versionOf } from "../synced-row";
import { ENVELOPE_BYTES, jsonBytes } from "./chunk-changes";
import type { PlanInput, PlanResult, SheetRows } from "./plan-input";

const MAX_STUDENTS = 200;

type Rows = [SyncedRow, ...SyncedRow[]];
type Sheet = Pick<SheetPatch, "entity" | "id" | "payload">;

/** What of one student goes up. */
interface StudentEntry {
  studentId: string;
  baseSeq: number;
  entry: SheetEntry;
  ref: SheetRef["students"][string];
}

/** What changed on a day, or in an exam, travels together, by student. */
export function planSheets(
  table: SheetTable,
  { dirty, siblings }: SheetRows,
  input: PlanInput,
  result: PlanResult,
): void {
  const dirtyIds = new Set(dirty.map(({ id }) => id));
  const isDirty = ({ id }: SyncedRow) => dirtyIds.has(id);
  const rows = new Map([...siblings, ...dirty].map((row) => [row.id, row]));
  const sheets = groupBy(rows.values(), (row) => (isId(row.studentId) ? sheetKeyOf(table, row) : ""));
  const strays = sheets.get("")?.filter(isDirty) ?? [];
  sheets.delete("");

  for (const [, group] of inOrder(sheets)) {
    if (!group.some(isDirty)) continue;
    const sheet = sheetOf(table, group[0], input);
    if (!sheet) {
      strays.push(...group.filter(isDirty));
      continue;
    }
    const students = inOrder(groupBy(group, ({ studentId }) => String(studentId)))
      .filter(([, own]) => own.some(isDirty))
      .map(([studentId, own]) => entryOf(table, studentId, own, input));
    const bases = groupBy(students, ({ baseSeq }) => baseSeq);
    for (const [baseSeq, entries] of [...bases].sort(([a], [b]) => a - b)) {
      for (let start = 0; start < entries.length; start += MAX_STUDENTS) {
        planPatch(table, { ...sheet, baseSeq }, entries.slice(start, start + MAX_STUDENTS), input, result);
      }
    }
  }
  if (strays.length) result.rejects.push({ table, rows: strays.map(versionRef), code: "invalid_sheet_key" });
}

/** A patch that is too large is halved; only what is too large for one student can't be sent. */
function planPatch(
  table: SheetTable,
  sheet: Sheet & { baseSeq: number },
  students: readonly StudentEntry[],
  input: PlanInput,
  result: PlanResult,
): void {
  const { entity, id, baseSeq, payload } = sheet;
  const entries = Object.fromEntries(students.map(({ studentId, entry }) => [studentId, entry]));
  const change: SheetPatch = { entity, id, op: "patch", baseSeq, payload, entries };
  const bytes = jsonBytes(change);
  if (bytes + ENVELOPE_BYTES <= input.limits.maxBytes && bytes <= input.limits.maxRecordBytes) {
    const refs = Object.fromEntries(students.map(({ studentId, ref }) => [studentId, ref]));
    result.changes.push({ change, ref: { kind: "sheet", table, students: refs }, bytes });
  } else if (students.length > 1) {
    const half = Math.ceil(students.length / 2);
    planPatch(table, sheet, students.slice(0, half), input, result);
    planPatch(table, sheet, students.slice(half), input, result);
  } else {
    for (const { ref } of students) {
      result.rejects.push({ table, rows: ref.rows, code: "record_too_large" });
    }
  }
}

function entryOf(table: SheetTable, studentId: string, rows: Rows, input: PlanInput): StudentEntry {
  const chosen = representative(rows);
  const time = { editedAt: editedAt(chosen, input) };
  // A restored backup has the time of its restore, and replaces what the server holds.
  const isRestored = time.editedAt === input.restoredAt;
  const untouched = !isRestored && isUntouched(table, chosen) && { _untouched: true as const };
  return {
    studentId,
    baseSeq: Math.max(...rows.map((row) => seqOf(row) ?? 0)),
    entry: isLive(chosen) ? { ...entryFields(table, chosen), ...time, ...untouched } : { del: 1, ...time },
    ref: { rep: chosen.id, rows: rows.map(versionRef) },
  };
}

/**
 * The first roll call of a day gives a row to everybody, also to those of whom the teacher has said nothing. They stay
 * so where the server has lost them and is told again.
 */
function isUntouched(table: SheetTable, row: SyncedRow): boolean {
  return table === "attendance" && row.status === "present" && versionOf(row) === 1 && !seqOf(row);
}

/** Null for a sheet that the server would not know how to keep. */
function sheetOf(table: SheetTable, row: SyncedRow, { examClassroom }: PlanInput): Sheet | null {
  const { examId, date } = row;
  const classroomId = table === "attendance" ? row.classroomId : examClassroom.get(String(examId));
  if (!isId(classroomId)) return null;
  const sheet: Sheet =
    table === "attendance"
      ? {
          entity: "attendanceDay",
          id: `ad_${classroomId}_${date}`,
          payload: { classroomId, date: String(date) },
        }
      : { entity: "examSheet", id: `es_${examId}`, payload: { examId: String(examId), classroomId } };
  return isId(sheet.id) ? sheet : null;
}

/** Empty for a row that belongs to no sheet. */
export function sheetKeyOf(table: SheetTable, { classroomId, date, examId }: SyncedRow): string {
  if (table === "examResults") return isNonEmptyText(examId) ? examId : "";
  return isNonEmptyText(classroomId) && isDateText(date) ? `${classroomId}|${date}` : "";
}

function isId(value: unknown): value is string {
  return typeof value === "string" && SYNC_ID_PATTERN.test(value);
}

function versionRef(row: SyncedRow) {
  return { id: row.id, version: versionOf(row) };
}

function inOrder<Item>(groups: ReadonlyMap<string, Item>): [string, Item][] {
  return [...groups].sort(([a], [b]) => compareText(a, b));
}
