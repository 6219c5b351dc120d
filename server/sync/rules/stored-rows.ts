import type {
  PulledRecord,
  PulledSheet,
  RecordPayload,
  SheetEntry,
  SheetPatchHeader,
} from "@/store/core/wire";
import type { RecordTable, SheetEntity } from "@/store/rules/sync-entities";

/** The newest state of a row, a deletion too: other devices must learn of it, however late they come. */
export interface StoredRecord {
  entity: RecordTable;
  id: string;
  seq: number;
  /** When the teacher made this state, in milliseconds by the server's clock. */
  t: number;
  deleted: boolean;
  payload: RecordPayload | null;
  /** Only on a live classroom: the sequence with which it came back after its deletion. */
  backSince?: number;
  /** Only on a live lesson content. */
  parts?: LessonParts;
}

/** The text of a lesson and its place in the plan are edited apart from each other, so they win or lose apart. */
export interface LessonParts {
  text: LessonPart;
  order: LessonPart;
}
export interface LessonPart extends Standing {
  /** The last states as hashes, each with the sequence from which it held; "" where there was none. */
  past: (readonly [seq: number, hash: string])[];
}

export interface StoredSheet {
  entity: SheetEntity;
  id: string;
  seq: number;
  header: SheetPatchHeader;
  /** By student id. */
  entries: Record<string, StoredEntry>;
}
export type StoredEntry = SheetEntry & Standing;

export type StoredRow = StoredRecord | StoredSheet;

/** Since which sequence and edit time something stands as it is. */
export interface Standing {
  s: number;
  t: number;
}

export const isSheet = (row: StoredRow): row is StoredSheet => "entries" in row;

/** A row as devices pull it. */
export function pulledChangeOf(row: StoredRow): PulledRecord | PulledSheet {
  if (isSheet(row)) {
    const stored = Object.entries(row.entries);
    const entries = Object.fromEntries(stored.map(([id, entry]) => [id, entryForDevices(entry)]));
    const untouched = stored.filter(([, entry]) => entry._untouched).map(([id]) => id);
    return { ...row, entries, ...(untouched.length > 0 && { untouched }) };
  }
  const { seq, entity, id, deleted, payload, t, backSince } = row;
  return { seq, entity, id, deleted, payload, t, ...(backSince && { backSince }) };
}

/** Without what a device would store as the student's own. */
export function entryForDevices({ _untouched, ...entry }: StoredEntry): StoredEntry {
  return entry;
}

/** What stays of a row when an account's data go: only that, and when, something was deleted. */
export function deletionsOf(row: StoredRow): StoredRow | undefined {
  if (!isSheet(row)) return row.deleted ? row : undefined;
  const deleted = Object.entries(row.entries).filter(([, entry]) => entry.del);
  return deleted.length > 0 ? { ...row, entries: Object.fromEntries(deleted) } : undefined;
}
