import { currentTime } from "@/platform/clock";
import {
  adoptActiveClassroom,
  getActiveClassroomId,
  reconcileActiveClassroomAfterSync,
  refreshActiveClassroomStore,
} from "@/shell/classroom/active-classroom";
import { db, type LocalDatabase } from "@/store/core/db";
import { naturalKeyOf } from "@/store/core/id-plans";
import { isLive, now } from "@/store/core/ids";
import type { Classroom, SyncedEntity } from "@/store/core/records";
import {
  bulkPutStamped,
  isTeacherTombstone,
  putStamped,
  putUntracked,
  writeLocalFields,
} from "@/store/core/stamped-writes";
import { TeacherError } from "@/store/core/teacher-error";
import { ArchivedClassroomError, isSyncTable, ReadOnlyModeError } from "@/store/core/write-guards";
import { repositories } from "@/store/repositories/repositories";
import { archivedAtOf } from "@/store/rules/classrooms";
import { toLatinDigits } from "@/store/rules/digits";
import { toPersianLetters } from "@/store/rules/persian-letters";
import { classroomSchoolLinkOf, isSchoolLinkActive } from "@/store/rules/school-link";
import { CLASSROOM_CHILD_TABLES, collectClassroomRows, countAttendanceDays } from "./classroom-rows";

export const RESTORE_DAYS = 30;
const DAY_MS = 86_400_000;
/** What was deleted this shortly before its classroom went with it, and so did all that went later, on whichever device. */
const COMPANION_MS = 120_000;

const REFUSALS = {
  not_found: "کلاس پیدا نشد",
  name: "نام کلاس درست نوشته نشد",
  archived: "کلاس بایگانی است؛ اول از بایگانی برش گردان",
  linked: "کلاس با مدرسه پیوند دارد؛ اول پیوند را قطع کن",
};

export class ClassroomDeleteError extends TeacherError {
  override readonly name = "ClassroomDeleteError";
  constructor(readonly code: keyof typeof REFUSALS) {
    super(REFUSALS[code]);
  }
}

export function deleteErrorText(error: unknown): string {
  if (error instanceof ClassroomDeleteError) return `${error.message}.`;
  if (error instanceof ReadOnlyModeError) return "حساب فقط‌خواندنی است و حذف ممکن نیست.";
  if (error instanceof ArchivedClassroomError) return "کلاس بایگانی است؛ اول از بایگانی برش گردان.";
  return "حذف ناموفق بود؛ چیزی عوض نشد. دوباره تلاش کن.";
}

export interface ClassroomDeletePreview {
  students: number;
  attendanceDays: number;
  lessonRecords: number;
  exams: number;
  questions: number;
  notes: number;
  homework: number;
  messages: number;
  meetings: number;
}

/** What would be deleted with the classroom. */
export async function classroomDeletePreview(classroomId: string): Promise<ClassroomDeletePreview> {
  const rows = await collectClassroomRows(classroomId);
  const live = (list: readonly SyncedEntity[]) => list.filter(isLive).length;
  return {
    students: live(rows.students),
    attendanceDays: new Set(rows.attendance.filter(isLive).map(({ date }) => date)).size,
    lessonRecords: live(rows.lessonRecords),
    exams: live(rows.exams),
    questions: live(rows.classroomQuestions),
    notes: live(rows.studentNotes),
    homework: live(rows.homework),
    messages: live(rows.parentMessages),
    meetings: live(rows.parentMeetings),
  };
}

/** Deletes the classroom and all that belongs to it, or nothing. For 30 days it can be brought back. */
export async function deleteClassroom(
  classroomId: string,
  typedName: string,
): Promise<{ deleted: number; activeAfter: string | undefined }> {
  const activeId = await getActiveClassroomId();
  const deleted = await inOneTransaction(async () => {
    const classroom = await repositories.classroom.getById(classroomId);
    if (!classroom) throw new ClassroomDeleteError("not_found");
    if (!isNameConfirmed(typedName, classroom.name)) throw new ClassroomDeleteError("name");
    if (archivedAtOf(classroom)) throw new ClassroomDeleteError("archived");
    if (isSchoolLinkActive(classroomSchoolLinkOf(classroom))) throw new ClassroomDeleteError("linked");
    const time = now();
    const count = await markClassroom(classroom, isLive, time);
    await writeLocalFields(db.classrooms, "classrooms", classroomId, { isActive: false });
    return count;
  });
  const activeAfter = await orLogged(async () => {
    if (activeId === classroomId) return (await reconcileActiveClassroomAfterSync())?.id;
    await refreshActiveClassroomStore();
    return activeId;
  });
  return { deleted, activeAfter };
}

/** Forgives what differs between keyboards, not another word. */
export function isNameConfirmed(typed: string, name: string): boolean {
  const plain = comparable(name);
  return plain !== "" && comparable(typed) === plain;
}

function comparable(text: string): string {
  return toPersianLetters(toLatinDigits(text)).replaceAll("\u200c", " ").replace(/\s+/g, " ").trim();
}

export interface DeletedClassroom {
  classroom: Classroom;
  students: number;
  attendanceDays: number;
  exams: number;
  daysLeft: number;
}

/** Those that can still be brought back, the last deleted first, with what would come back with them. */
export async function listDeletedClassrooms(time: Date): Promise<DeletedClassroom[]> {
  const isRecent = (row: Classroom) => !isLive(row) && ageOf(row, time) <= RESTORE_DAYS * DAY_MS;
  const classrooms = (await db.classrooms.toArray()).filter(isRecent);
  const entries = await Promise.all(
    classrooms.map(async (classroom): Promise<DeletedClassroom[]> => {
      const { id } = classroom;
      const students = await db.students.where("classroomId").equals(id).toArray();
      // One that only made room for an account's own can't be brought back. After a backup only its students tell: they weren't deleted with it.
      if (!isTeacherTombstone(classroom) && !students.some(companionsOf(classroom))) return [];
      const returns = returnsWith(classroom);
      const exams = await db.exams.where("classroomId").equals(id).toArray();
      const entry = {
        classroom,
        students: students.filter(returns).length,
        attendanceDays: await countAttendanceDays(id, returns),
        exams: exams.filter(returns).length,
        daysLeft: Math.max(1, Math.ceil(RESTORE_DAYS - ageOf(classroom, time) / DAY_MS)),
      };
      return [entry];
    }),
  );
  return entries.flat().sort((a, b) => ageOf(a.classroom, time) - ageOf(b.classroom, time));
}

/** Brings back the classroom and what was deleted with it; 0 when that is no longer possible. */
export async function restoreDeletedClassroom(classroomId: string): Promise<number> {
  const restored = await inOneTransaction(async () => {
    const listed = await listDeletedClassrooms(currentTime());
    const classroom = listed.find((entry) => entry.classroom.id === classroomId)?.classroom;
    return classroom ? bringBack(classroom) : 0;
  });
  if (restored) {
    await orLogged(async () => {
      const activeId = await getActiveClassroomId();
      const hasOther =
        activeId && activeId !== classroomId && (await repositories.classroom.getById(activeId));
      await (hasOther ? refreshActiveClassroomStore() : adoptActiveClassroom(classroomId));
    });
  }
  return restored;
}

function inOneTransaction<R>(work: () => Promise<R>): Promise<R> {
  return db.transaction("rw", ["classrooms", ...CLASSROOM_CHILD_TABLES], work);
}

export function bringBack(classroom: Classroom, database = db): Promise<number> {
  return markClassroom(classroom, returnsWith(classroom), null, database);
}

/**
 * What was recorded on a device that hadn't heard of the deletion still lives. Of other rows the deletion may be on its
 * way here, and mustn't take them after the return.
 */
function returnsWith(classroom: Classroom): (row: Pick<SyncedEntity, "deletedAt">) => boolean {
  const wentAlong = companionsOf(classroom);
  return (row) => isLive(row) || wentAlong(row);
}

/** Gives the number of rows written, the classroom's own among them. */
export async function markClassroom(
  classroom: Classroom,
  isMeant: (row: SyncedEntity) => boolean,
  deletedAt: string | null,
  database = db,
): Promise<number> {
  const change = { from: classroom.deletedAt, to: deletedAt };
  const count = await markRows(classroom.id, isMeant, change, database);
  await putStamped(database.classrooms, marked(classroom, change), classroom);
  return count + 1;
}

/** When the classroom was deleted, and is from now on. */
type Deletion = Record<"from" | "to", string | null>;

/** Deletes rows of a classroom, or brings them back. */
export async function markRows(
  classroomId: string,
  isMeant: (row: SyncedEntity) => boolean,
  change: Deletion,
  database: LocalDatabase,
): Promise<number> {
  const rowsByTable = await collectClassroomRows(classroomId, database);
  let count = 0;
  for (const name of CLASSROOM_CHILD_TABLES) {
    const table = database.table<SyncedEntity, string>(name);
    const stored: readonly SyncedEntity[] = rowsByTable[name];
    const rows = (change.to ? stored : lastMarks(name, stored)).filter(isMeant);
    count += rows.length;
    if (!isSyncTable(name)) for (const row of rows) await putUntracked(table, marked(row, change), row);
    else if (rows.length) await bulkPutStamped(table, rows, (row) => marked(row, change));
  }
  return count;
}

/**
 * What comes back only has to outlive its deletion: another device may have brought it back before, and what she has
 * corrected there since is newer than what lies here.
 */
function marked<Row extends SyncedEntity>(row: Row, { from, to }: Deletion): Row {
  if (to) return { ...row, deletedAt: to, updatedAt: to };
  const end = Math.max(Date.parse(from ?? ""), Date.parse(row.updatedAt)) + COMPANION_MS;
  const updatedAt = end < currentTime().getTime() ? new Date(end).toISOString() : now();
  return { ...row, deletedAt: null, updatedAt };
}

/** Of what a student got for one day or exam, the last: it had taken the place of the others. */
function lastMarks(name: string, rows: readonly SyncedEntity[]): readonly SyncedEntity[] {
  if (name !== "attendance" && name !== "examResults") return rows;
  const end = (row: SyncedEntity) => Date.parse(row.deletedAt ?? "") || Number.POSITIVE_INFINITY;
  const last = new Map<string, SyncedEntity>();
  for (const row of rows) {
    const place = naturalKeyOf(name, row) ?? row.id;
    const other = last.get(place);
    if (!other || end(row) > end(other)) last.set(place, row);
  }
  return [...last.values()];
}

export function companionsOf({
  deletedAt,
}: Pick<Classroom, "deletedAt">): (row: { deletedAt: string | null }) => boolean {
  const start = Date.parse(deletedAt ?? "") - COMPANION_MS;
  return (row) => row.deletedAt === deletedAt || Date.parse(row.deletedAt ?? "") >= start;
}

/**
 * Since the classroom vanished from this device, which may have heard late of a deletion elsewhere. Not a number for a
 * time that can't be read.
 */
function ageOf({ deletedAt, updatedAt }: Classroom, time: Date): number {
  return time.getTime() - Math.max(Date.parse(deletedAt ?? ""), Date.parse(updatedAt));
}

/** Follows a change that is stored by now: a failure here must not look as if nothing had changed. */
async function orLogged<R>(follow: () => Promise<R>): Promise<R | undefined> {
  try {
    return await follow();
  } catch (error) {
    console.error("The active classroom could not follow the change", error);
    return undefined;
  }
}
