import { expect, test, vi } from "vitest";
import { fixClock } from "@/testing/clock";
import { freshDatabase } from "@/testing/database";
import { db } from "./db";
import { createBaseEntity } from "./ids";
import type { Attendance, Classroom, DailyNote, Subject } from "./records";
import {
  addStamped,
  assertNaturalKeyUnchanged,
  assertNoLocalOnlyFields,
  bulkAddStamped,
  bulkPutStamped,
  isTeacherTombstone,
  putDeterministic,
  putStamped,
  putUntracked,
  writeLocalFields,
} from "./stamped-writes";
import { onReadOnlyBlocked, setReadOnlyMode } from "./write-guards";

freshDatabase();

const note = (fields: Partial<DailyNote> = {}): DailyNote => ({
  ...createBaseEntity(),
  classroomId: "c1",
  date: "2026-11-09",
  content: "جلسه",
  ...fields,
});

test("a new row starts its own version chain and waits to be sent", async () => {
  const stored = await addStamped(db.dailyNotes, note({ version: 9, _seq: 4, _syncErr: "invalid_id" }));
  expect(stored).toMatchObject({ version: 1, _dirty: 1 });
  expect(Object.keys(stored)).not.toContain("_seq");
  expect(Object.keys(stored)).not.toContain("_syncErr");
  expect(await db.dailyNotes.toArray()).toEqual([stored]);
});

test("a new version carries the server's number on and drops its refusal and what has no value", async () => {
  const previous = note({ version: 4, _seq: 17, _syncErr: "invalid_id" });
  const stored = await putStamped(
    db.dailyNotes,
    { ...previous, _seq: 3, deletedAt: undefined as never },
    previous,
  );
  expect(await db.dailyNotes.get(previous.id)).toStrictEqual(stored);
  expect(stored).toMatchObject({ version: 5, _seq: 17, _dirty: 1 });
  expect(Object.keys(stored)).not.toContain("_syncErr");
  expect(Object.keys(stored)).not.toContain("deletedAt");
});

test("a bulk write stores all rows or none", async () => {
  vi.spyOn(console, "trace").mockReturnValueOnce();
  const [a, b] = [note({ id: "a" }), note({ id: "b" })];
  await bulkAddStamped(db.dailyNotes, [b]);
  await expect(bulkAddStamped(db.dailyNotes, [a, b, note()])).rejects.toThrow();
  expect(await db.dailyNotes.toCollection().primaryKeys()).toEqual(["b"]);

  const changed = await bulkPutStamped(db.dailyNotes, [b, a], (row) => ({ ...row, content: row.id }));
  expect(changed.map(({ content, version }) => [content, version])).toEqual([
    ["b", 2],
    ["a", 2],
  ]);
});

const subject: Subject = {
  ...createBaseEntity(),
  name: "ریاضی",
  grade: 5,
  sortOrder: 2,
  color: "#dc2626",
  icon: "calculator",
  isDefault: true,
};

test("each writer refuses the tables that are not its own, before any guard is asked", async () => {
  const listener = vi.fn();
  const stop = onReadOnlyBlocked(listener);
  setReadOnlyMode(db.name, true);
  const wrong = (writer: string) => `${writer}: جدول «subjects» همگام نیست و هرگز _dirty نمی‌گیرد`;
  await expect(addStamped(db.subjects, subject)).rejects.toThrow(wrong("addStamped"));
  await expect(bulkAddStamped(db.subjects, [subject])).rejects.toThrow(wrong("bulkAddStamped"));
  await expect(putStamped(db.subjects, subject, subject)).rejects.toThrow(wrong("putStamped"));
  await expect(bulkPutStamped(db.subjects, [subject], (row) => row)).rejects.toThrow(wrong("bulkPutStamped"));
  await expect(putUntracked(db.dailyNotes, note(), note())).rejects.toThrow(
    "putUntracked: «dailyNotes» همگام است؛ تغییر معلم باید stamp شود",
  );
  expect(listener).not.toHaveBeenCalled();
  stop();
});

test("what stays on the device is written in read-only mode too", async () => {
  await db.classrooms.add({ id: "c1", isActive: false, version: 3 } as Classroom);
  setReadOnlyMode(db.name, true);
  expect(await putUntracked(db.subjects, subject, { ...subject, version: 6 })).toEqual({
    ...subject,
    version: 7,
  });
  await writeLocalFields(db.classrooms, "classrooms", "c1", { isActive: true });
  expect(await db.classrooms.toArray()).toEqual([{ id: "c1", isActive: true, version: 3 }]);
  await expect(
    writeLocalFields(db.classrooms, "classrooms", "c1", { isActive: false, name: "ششم", grade: 6 }),
  ).rejects.toThrow("setLocalFields(classrooms): «name، grade» محلی نیست؛ از update بگذر");
});

test("the upsert replaces the row, keeps its first time and revives it", async () => {
  fixClock("2026-11-09T08:00:00+03:30");
  const fields = { fullName: "مریم رضایی" };
  await putDeterministic(db.teachers, "teacher", { ...fields, gradingScale: "numeric20" });
  await db.teachers.update("teacher", { _seq: 5, deletedAt: "2026-11-09T05:00:00.000Z" });
  fixClock("2026-11-10T08:00:00+03:30");
  const stored = await putDeterministic(db.teachers, "teacher", fields);
  expect(stored).toEqual({
    ...fields,
    id: "teacher",
    createdAt: "2026-11-09T04:30:00.000Z",
    updatedAt: "2026-11-10T04:30:00.000Z",
    deletedAt: null,
    version: 2,
    _dirty: 1,
    _seq: 5,
  });
  expect(await db.teachers.toArray()).toEqual([stored]);
});

const slot = { classroomId: "c1", dayOfWeek: 2, lessonOrder: 3, subjectId: "x" };

test.each([
  ["the same key", { lessonOrder: 3, subjectId: "y" }, null],
  ["another lesson", { lessonOrder: 4 }, "lessonOrder"],
  ["another day and a parity", { dayOfWeek: 1, weekParity: "odd" }, "dayOfWeek، weekParity"],
  ["no classroom", { classroomId: undefined }, "classroomId"],
])("a slot may not move by an update: %s", (_, changes, refused) => {
  const update = () => assertNaturalKeyUnchanged("weeklySchedules", slot, changes);
  if (refused === null) return update();
  expect(update).toThrow(
    `update(weeklySchedules): کلید طبیعی «${refused}» تغییرناپذیر است؛ حذف نرم + ساختن جایگاه تازه`,
  );
});

test("the active classroom is no part of a stamped update", () => {
  expect(() => assertNoLocalOnlyFields("classrooms", { name: "ششم", isActive: undefined })).not.toThrow();
  expect(() => assertNoLocalOnlyFields("classrooms", { isActive: false })).toThrow(
    "update(classrooms): «isActive» محلی دستگاه است؛ از setLocalFields بگذر",
  );
});

test.each<[Partial<Attendance>, boolean]>([
  [{ _dirty: 1 }, true],
  [{ _seq: 0 }, true],
  [{}, false],
])("a deletion by %j is the teacher's: %s", (row, expected) => {
  expect(isTeacherTombstone(row)).toBe(expected);
});
