import type { Table } from "dexie";
import { createBaseEntity, NATURAL_KEY_FIELDS, now } from "./ids";
import type { BaseEntity, SyncedEntity, SyncFields } from "./records";
import { assertArchiveWritable, assertTeacherWriteAllowed, isSyncTable } from "./write-guards";

export const SYNC_STATE_FIELDS = ["_dirty", "_seq", "_syncErr"] as const;

/** Fields of synchronised rows that belong to this device and never travel. */
export const LOCAL_ONLY_FIELDS: Readonly<Record<string, readonly string[]>> = { classrooms: ["isActive"] };

/** What the writer of a record gives; the other fields are made here. */
export type RecordFields<T extends BaseEntity> = Omit<T, keyof SyncedEntity>;

export function stripSyncState<T extends object>(row: T): Omit<T, keyof SyncFields> {
  const copy: T & SyncFields = { ...row };
  for (const field of SYNC_STATE_FIELDS) delete copy[field];
  return copy;
}

/** The row as a change that waits to be sent. A field without a value loses its key, for absence itself has a meaning. */
export function stamp<T extends SyncedEntity>(row: T, previous: SyncedEntity | null): T {
  const next: T = { ...row, version: nextVersion(previous), _dirty: 1 };
  delete next._seq;
  delete next._syncErr;
  if (previous?._seq !== undefined) next._seq = previous._seq;
  return withoutUnsetFields(next);
}

function nextVersion(previous: BaseEntity | null): number {
  return typeof previous?.version === "number" ? previous.version + 1 : 1;
}

function withoutUnsetFields<T extends object>(row: T): T {
  for (const field of Object.keys(row)) {
    if (Reflect.get(row, field) === undefined) Reflect.deleteProperty(row, field);
  }
  return row;
}

function assertStampable(writer: string, table: Pick<Table, "name" | "db">): void {
  if (!isSyncTable(table.name)) {
    throw new Error(`${writer}: جدول «${table.name}» همگام نیست و هرگز _dirty نمی‌گیرد`);
  }
  assertTeacherWriteAllowed(table);
}

/** The archive guard belongs inside the transaction: a page's first write opens the database, and only then are its archived classrooms known. */
async function guarded<R>(
  writer: string,
  table: Pick<Table, "name" | "db">,
  write: () => Promise<R>,
): Promise<R> {
  assertStampable(writer, table);
  return table.db.transaction("rw", table.name, write);
}

export function addStamped<T extends SyncedEntity>(table: Table<T, string>, row: T): Promise<T> {
  return guarded("addStamped", table, async () => {
    assertArchiveWritable(table, [row]);
    const stored = stamp(row, null);
    await table.add(stored);
    return stored;
  });
}

export function bulkAddStamped<T extends SyncedEntity>(
  table: Table<T, string>,
  rows: readonly T[],
): Promise<T[]> {
  return guarded("bulkAddStamped", table, async () => {
    assertArchiveWritable(table, rows);
    const stored = rows.map((row) => stamp(row, null));
    await table.bulkAdd(stored);
    return stored;
  });
}

/** Runs in the transaction that has read the previous row: one of its own would cost as much as the write itself. */
export async function putStamped<T extends SyncedEntity>(
  table: Table<T, string>,
  row: T,
  previous: T,
): Promise<T> {
  assertStampable("putStamped", table);
  // Which classrooms are archived is known once the database is open.
  if (!table.db.isOpen()) return guarded("putStamped", table, () => putStamped(table, row, previous));
  assertArchiveWritable(table, [row], [previous]);
  const stored = stamp(row, previous);
  await table.put(stored);
  return stored;
}

export function bulkPutStamped<T extends SyncedEntity>(
  table: Table<T, string>,
  previousRows: readonly T[],
  change: (previous: T) => T,
): Promise<T[]> {
  return guarded("bulkPutStamped", table, async () => {
    const rows = previousRows.map((previous) => change(previous));
    assertArchiveWritable(table, rows, previousRows);
    const stored = rows.map((row, index) => stamp(row, previousRows[index] ?? null));
    await table.bulkPut(stored);
    return stored;
  });
}

/**
 * Replaces whatever stands under the id, deleted or not: fields that are not given are gone, `createdAt` stays. What the
 * teacher did earlier than now brings its `updatedAt`.
 */
export async function putDeterministic<T extends SyncedEntity>(
  table: Table<T, string>,
  id: string,
  fields: RecordFields<T> & Partial<Pick<T, "updatedAt">>,
): Promise<T>;
export async function putDeterministic(
  table: Table<SyncedEntity, string>,
  id: string,
  fields: object,
): Promise<SyncedEntity> {
  assertTeacherWriteAllowed(table);
  return table.db.transaction("rw", table, async () => {
    assertArchiveWritable(table, [fields]);
    const stored = rowInPlaceOf((await table.get(id)) ?? null, id, fields);
    await table.put(stored);
    return stored;
  });
}

/** However late a slow tab stores a text, it doesn't take the place of one that was typed after it. */
export function putTyped<T extends SyncedEntity>(
  table: Table<T, string>,
  id: string,
  fields: RecordFields<T> & Pick<T, "updatedAt">,
): Promise<T> {
  return table.db.transaction("rw", table, async () => {
    const stored = await table.get(id);
    return stored && isBetween(stored.updatedAt, fields.updatedAt, now())
      ? stored
      : putDeterministic(table, id, fields);
  });
}

/** A moment that is still to come was written by a wrong clock, and tells nothing. */
function isBetween(moment: string, start: string, end: string): boolean {
  return Date.parse(start) < Date.parse(moment) && Date.parse(moment) <= Date.parse(end);
}

/** The same for many rows, by their ids. */
export async function bulkPutDeterministic<T extends SyncedEntity>(
  table: Table<T, string>,
  fieldsById: ReadonlyMap<string, RecordFields<T>>,
): Promise<T[]>;
export async function bulkPutDeterministic(
  table: Table<SyncedEntity, string>,
  fieldsById: ReadonlyMap<string, object>,
): Promise<SyncedEntity[]> {
  assertTeacherWriteAllowed(table);
  return table.db.transaction("rw", table, async () => {
    assertArchiveWritable(table, [...fieldsById.values()]);
    const previous = await table.bulkGet([...fieldsById.keys()]);
    const stored = [...fieldsById].map(([id, fields], index) =>
      rowInPlaceOf(previous[index] ?? null, id, fields),
    );
    await table.bulkPut(stored);
    return stored;
  });
}

function rowInPlaceOf(previous: SyncedEntity | null, id: string, fields: object): SyncedEntity {
  const base = createBaseEntity();
  return stamp({ ...base, ...fields, id, createdAt: previous?.createdAt ?? base.createdAt }, previous);
}

function assertUntracked(writer: string, { name }: Pick<Table, "name">): void {
  if (isSyncTable(name)) throw new Error(`${writer}: «${name}» همگام است؛ تغییر معلم باید stamp شود`);
}

/** For the tables that never leave the device: no guards, no sync fields. */
export async function addUntracked<T extends BaseEntity>(table: Table<T, string>, row: T): Promise<T> {
  assertUntracked("addUntracked", table);
  await table.add(row);
  return row;
}

export async function putUntracked<T extends BaseEntity>(
  table: Table<T, string>,
  row: T,
  previous: T,
): Promise<T> {
  assertUntracked("putUntracked", table);
  const stored = withoutUnsetFields({ ...row, version: nextVersion(previous) });
  await table.put(stored);
  return stored;
}

export async function writeLocalFields<T extends SyncedEntity>(
  table: Table<T, string>,
  tableName: string,
  id: string,
  changes: Partial<T>,
): Promise<void> {
  const allowed = LOCAL_ONLY_FIELDS[tableName] ?? [];
  const others = Object.keys(changes).filter((field) => !allowed.includes(field));
  if (others.length) {
    throw new Error(`setLocalFields(${tableName}): «${others.join("، ")}» محلی نیست؛ از update بگذر`);
  }
  await table.db.transaction("rw", table, async () => {
    const row = await table.get(id);
    if (row) await table.put({ ...row, ...changes });
  });
}

export function assertNaturalKeyUnchanged(tableName: string, current: object, changes: object): void {
  const keyFields: readonly string[] = Reflect.get(NATURAL_KEY_FIELDS, tableName) ?? [];
  const changed = keyFields.filter(
    (field) => field in changes && Reflect.get(changes, field) !== Reflect.get(current, field),
  );
  if (changed.length) {
    throw new Error(
      `update(${tableName}): کلید طبیعی «${changed.join("، ")}» تغییرناپذیر است؛ حذف نرم + ساختن جایگاه تازه`,
    );
  }
}

export function assertNoLocalOnlyFields(tableName: string, changes: object): void {
  const local = (LOCAL_ONLY_FIELDS[tableName] ?? []).filter(
    (field) => Reflect.get(changes, field) !== undefined,
  );
  if (local.length) {
    throw new Error(`update(${tableName}): «${local.join("، ")}» محلی دستگاه است؛ از setLocalFields بگذر`);
  }
}

/** Whether the row was written by the teacher, here or on another device, and not by a repair of old data. */
export function isTeacherTombstone(row: SyncFields): boolean {
  return row._dirty === 1 || typeof row._seq === "number";
}
