import Dexie, { type Table, type Transaction } from "dexie";
import { SYNC_TABLES, type SyncTable } from "@/store/rules/sync-entities";
import { isLive } from "./ids";
import type { Classroom, Student } from "./records";
import { TeacherError } from "./teacher-error";

/** The account was withdrawn from synchronisation: the teacher may look and export, but not change. */
export class ReadOnlyModeError extends TeacherError {
  override readonly name = "ReadOnlyModeError";
  constructor(readonly table: string) {
    super(`فقط‌خواندنی: نوشتن در «${table}» بسته است`);
  }
}

/** Classrooms of earlier school years, and all that was recorded in them, stay as they are. */
export class ArchivedClassroomError extends TeacherError {
  override readonly name = "ArchivedClassroomError";
  constructor(
    readonly table: string,
    readonly classroomId: string,
  ) {
    super(`کلاس بایگانی است و فقط‌خواندنی: نوشتن در «${table}» بسته است`);
  }
}

export function isSyncTable(name: string): name is SyncTable {
  return (SYNC_TABLES as readonly string[]).includes(name);
}

type BlockedListener = (table: string) => void;

function tell(listeners: ReadonlySet<BlockedListener>, table: string): void {
  for (const listener of listeners) {
    try {
      listener(table);
    } catch {
      // A broken screen must not turn the refusal into another error.
    }
  }
}

function register(listeners: Set<BlockedListener>, listener: BlockedListener): () => void {
  listeners.add(listener);
  return () => {
    listeners.delete(listener);
  };
}

const readOnlyDatabases = new Set<string>();
const readOnlyListeners = new Set<BlockedListener>();

export function setReadOnlyMode(databaseName: string, on: boolean): void {
  if (on) readOnlyDatabases.add(databaseName);
  else readOnlyDatabases.delete(databaseName);
}

export function isReadOnlyMode(databaseName: string): boolean {
  return readOnlyDatabases.has(databaseName);
}

export function onReadOnlyBlocked(listener: BlockedListener): () => void {
  return register(readOnlyListeners, listener);
}

export function assertTeacherWriteAllowed(table: Pick<Table, "name" | "db">): void {
  if (!isReadOnlyMode(table.db.name)) return;
  tell(readOnlyListeners, table.name);
  throw new ReadOnlyModeError(table.name);
}

interface ArchiveLock {
  classroomIds: ReadonlySet<string>;
  studentToClassroom: ReadonlyMap<string, string>;
}

const archiveLocks = new Map<string, ArchiveLock>();
const archiveListeners = new Set<BlockedListener>();
const maintenanceTransactions = new WeakSet<Transaction>();

/** To be called after every change that may archive or unarchive a classroom, once it has been committed. */
export async function refreshArchiveLock(db: Dexie): Promise<void> {
  const classrooms = db.table<Classroom, string>("classrooms");
  const students = db.table<Student, string>("students");
  const lock = await db.transaction("r", classrooms, students, async () => {
    const archived = (await classrooms.toArray()).filter((row) => isLive(row) && "archivedAt" in row);
    const classroomIds = new Set(archived.map((row) => row.id));
    return { classroomIds, studentToClassroom: await studentsOf(classroomIds) };
  });
  archiveLocks.set(db.name, lock);
}

/** Inside a transaction. Every start waits for it, so the many small requests do without Dexie's work around each. */
function studentsOf(classroomIds: ReadonlySet<string>): Promise<Map<string, string>> {
  const students = Dexie.currentTransaction.idbtrans.objectStore("students").index("classroomId");
  const classroomOfStudent = new Map<string, string>();
  if (classroomIds.size === 0) return Promise.resolve(classroomOfStudent);
  return new Dexie.Promise((resolve, reject) => {
    let waiting = classroomIds.size;
    for (const id of classroomIds) {
      const request = students.getAllKeys(id);
      request.onsuccess = () => {
        for (const student of request.result) classroomOfStudent.set(String(student), id);
        if (--waiting === 0) resolve(classroomOfStudent);
      };
      request.onerror = () => reject(request.error);
    }
  });
}

export function onArchivedWriteBlocked(listener: BlockedListener): () => void {
  return register(archiveListeners, listener);
}

/** Lets the guarded writes of the current transaction, and of those nested in it, into archived classrooms. */
export function markArchiveMaintenanceTransaction(): void {
  // Outside a transaction Dexie gives null, whatever its types say.
  const transaction: Transaction | null = Dexie.currentTransaction;
  if (transaction) maintenanceTransactions.add(transaction);
}

function isArchiveMaintenance(): boolean {
  let transaction: Transaction | null | undefined = Dexie.currentTransaction;
  while (transaction) {
    if (maintenanceTransactions.has(transaction)) return true;
    transaction = transaction.parent;
  }
  return false;
}

/** Refuses rows that belong to an archived classroom, or did before this write. */
export function assertArchiveWritable(
  table: Pick<Table, "name" | "db">,
  rows: readonly object[],
  previousRows: readonly (object | null | undefined)[] = [],
): void {
  const lock = archiveLocks.get(table.db.name);
  if (!lock?.classroomIds.size || table.name === "teachers" || table.name === "lessonContent") return;
  if (isArchiveMaintenance()) return;

  rows.forEach((row, index) => {
    const previous = previousRows[index];
    for (const version of previous ? [row, previous] : [row]) {
      const classroomId = classroomOf(table.name, version, lock);
      if (classroomId === undefined || !lock.classroomIds.has(classroomId)) continue;
      if (table.name === "classrooms" && previous && isUnarchiving(row, previous)) continue;
      tell(archiveListeners, table.name);
      throw new ArchivedClassroomError(table.name, classroomId);
    }
  });
}

function classroomOf(table: string, row: object, lock: ArchiveLock): string | undefined {
  const text = (name: string): string | undefined => {
    const value: unknown = Reflect.get(row, name);
    return typeof value === "string" ? value : undefined;
  };
  if (table === "classrooms") return text("id");
  if (table === "studentNotes" || table === "examResults") {
    return lock.studentToClassroom.get(text("studentId") ?? "");
  }
  return text("classroomId");
}

const CHANGED_BY_UNARCHIVING = new Set(["archivedAt", "updatedAt", "version"]);

function isUnarchiving(row: object, previous: object): boolean {
  if ("archivedAt" in row) return false;
  const fields = new Set([...Object.keys(row), ...Object.keys(previous)]);
  return [...fields].every(
    (name) =>
      CHANGED_BY_UNARCHIVING.has(name) ||
      JSON.stringify(Reflect.get(row, name)) === JSON.stringify(Reflect.get(previous, name)),
  );
}
