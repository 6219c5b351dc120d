import type { Table } from "dexie";
import { beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { freshDatabase } from "@/testing/database";
import { seedClassroom, seedStudents } from "@/testing/seed";
import { db, LocalDatabase } from "./db";
import { createBaseEntity } from "./ids";
import type { Attendance, Classroom, Student, StudentNote } from "./records";
import { addStamped, bulkAddStamped, putDeterministic, putStamped } from "./stamped-writes";
import {
  ArchivedClassroomError,
  assertArchiveWritable,
  markArchiveMaintenanceTransaction,
  onArchivedWriteBlocked,
  onReadOnlyBlocked,
  ReadOnlyModeError,
  refreshArchiveLock,
  setReadOnlyMode,
} from "./write-guards";

freshDatabase();

const blocked = vi.fn();
let old: Classroom;
let current: Classroom;
let oldStudent: Student;

beforeEach(async () => {
  blocked.mockReset();
  for (const listen of [onReadOnlyBlocked, onArchivedWriteBlocked]) {
    onTestFinished(
      listen(() => {
        throw new Error("a broken screen");
      }),
    );
    onTestFinished(listen(blocked));
  }
  old = await seedClassroom({ isActive: false, archivedAt: "2026-09-01T00:00:00.000Z" });
  current = await seedClassroom();
  [oldStudent] = (await seedStudents(old, 1)) as [Student];
  await refreshArchiveLock(db);
});

const sheetRow = (classroomId: string): Attendance => ({
  ...createBaseEntity(),
  classroomId,
  studentId: "s1",
  date: "2026-11-09",
  status: "present",
});

test("read-only mode refuses every change of the teacher's, tells the screens first and ends", async () => {
  setReadOnlyMode(db.name, true);
  const refused = addStamped(db.attendance, sheetRow(old.id));
  await expect(refused).rejects.toThrow(ReadOnlyModeError);
  await expect(refused).rejects.toThrow("فقط‌خواندنی: نوشتن در «attendance» بسته است");
  await expect(putDeterministic(db.teachers, "teacher", { fullName: "مریم" })).rejects.toThrow(
    ReadOnlyModeError,
  );
  expect(blocked.mock.calls).toEqual([["attendance"], ["teachers"]]);

  setReadOnlyMode(db.name, false);
  await addStamped(db.attendance, sheetRow(current.id));
  expect(await db.attendance.count()).toBe(1);
});

const studentNote = (studentId: string): StudentNote => ({
  ...createBaseEntity(),
  studentId,
  title: "",
  content: "مشارکت خوب",
  type: "positive",
  date: "2026-11-09T08:00:00.000Z",
});

test.each<[string, () => Promise<unknown>, string]>([
  ["a sheet row", () => addStamped(db.attendance, sheetRow(old.id)), "attendance"],
  ["a note on a student", () => addStamped(db.studentNotes, studentNote(oldStudent.id)), "studentNotes"],
  [
    "a student who would leave it",
    () => putStamped(db.students, { ...oldStudent, classroomId: current.id }, oldStudent),
    "students",
  ],
  [
    "an upsert",
    () => putDeterministic(db.dailyNotes, "dn", { classroomId: old.id, date: "2026-11-09", content: "" }),
    "dailyNotes",
  ],
  ["a new name", () => putStamped(db.classrooms, { ...old, name: "ششم" }, old), "classrooms"],
  [
    "a whole batch for one row",
    () => bulkAddStamped(db.attendance, [sheetRow(current.id), sheetRow(old.id)]),
    "attendance",
  ],
])("an archived classroom refuses %s", async (_, write, table) => {
  const before = await Promise.all(db.tables.map((each) => each.toArray()));
  await expect(write()).rejects.toMatchObject({
    name: "ArchivedClassroomError",
    message: `کلاس بایگانی است و فقط‌خواندنی: نوشتن در «${table}» بسته است`,
    table,
    classroomId: old.id,
  });
  expect(blocked.mock.calls).toEqual([[table]]);
  expect(await Promise.all(db.tables.map((each) => each.toArray()))).toEqual(before);
});

test("teachers, lesson contents and other classrooms stay writable", async () => {
  await putDeterministic(db.teachers, "teacher", { fullName: "مریم رضایی" });
  await addStamped(db.studentNotes, studentNote("unknown"));
  assertArchiveWritable(db.lessonContent, [{ classroomId: old.id }]);
  await putStamped(db.classrooms, { ...current, name: "ششم" }, current);
});

test("unarchiving passes as long as it changes nothing else", async () => {
  const { archivedAt, ...open } = old;
  await expect(putStamped(db.classrooms, { ...open, name: "ششم" }, old)).rejects.toThrow(
    ArchivedClassroomError,
  );
  await putStamped(db.classrooms, { ...open, updatedAt: "2026-11-09T08:00:00.000Z" }, old);
  await refreshArchiveLock(db);
  await addStamped(db.attendance, sheetRow(old.id));
});

test("a maintenance transaction may write, alone and only while it runs", async () => {
  const write = () => addStamped(db.studentNotes, studentNote(oldStudent.id));
  await db.transaction("rw", db.studentNotes, db.students, async () => {
    markArchiveMaintenanceTransaction();
    await write();
    await db.transaction("rw", db.studentNotes, write);
  });
  expect(await db.studentNotes.count()).toBe(2);
  await expect(db.transaction("rw", db.studentNotes, write)).rejects.toThrow(ArchivedClassroomError);
});

test.each<[string, (table: Table<Attendance, string>, row: Attendance) => Promise<unknown>]>([
  ["new", addStamped],
  ["changed", (table, row) => putStamped(table, row, row)],
])("after a reload the first write into an archived classroom is refused: a %s row", async (_, write) => {
  const name = "dorvik-moallem-reload-test";
  const before = new LocalDatabase(name);
  await before.classrooms.add({ ...old });
  before.close();
  const after = new LocalDatabase(name);
  onTestFinished(() => after.delete());
  await expect(write(after.attendance, sheetRow(old.id))).rejects.toThrow(ArchivedClassroomError);
});
