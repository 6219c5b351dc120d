import { expect, test } from "vitest";
import { db } from "@/store/core/db";
import type { Attendance } from "@/store/core/records";
import { fixClock } from "@/testing/clock";
import { freshDatabase } from "@/testing/database";
import { readTable, seedAttendance, seedClassroom, seedStudents } from "@/testing/seed";
import { applySyncIdPlansForEngine } from "./id-plans-for-engine";

freshDatabase();

test("a second mark for a day gives way, and the server hears of the one that stays", async () => {
  fixClock("2026-12-22T08:00:00Z");
  const students = await seedStudents(await seedClassroom(), 40);
  // More than is read at once, with the duplicate at the end.
  const rows = await seedAttendance(students, [
    "2026-11-07",
    "2026-11-08",
    "2026-11-09",
    "2026-11-10",
    ...Array.from({ length: 12 }, (_, day) => `2026-12-${day + 10}`),
  ]);
  const first = rows.at(-1) as Attendance;
  const later = {
    ...first,
    id: "later",
    status: "late" as const,
    updatedAt: "2027-01-01T08:00:00.000Z",
    _seq: 7,
  };
  await db.attendance.add(later);

  expect((await applySyncIdPlansForEngine(db)).attendance).toMatchObject({
    rows: rows.length + 1,
    merged: 1,
  });
  expect(await db.attendance.get("later")).toStrictEqual({ ...later, version: 2, _dirty: 1 });
  expect(await db.attendance.get(first.id)).toMatchObject({ deletedAt: later.updatedAt });
  expect((await applySyncIdPlansForEngine(db)).attendance).toMatchObject({ merged: 0 });
});

test("a row that goes to its own id is deleted on the server under the old one", async () => {
  const { id: classroomId } = await seedClassroom();
  const note = { classroomId, date: "2026-11-09", content: "جلسه‌ی اولیا", version: 1, deletedAt: null };
  await db.table("dailyNotes").add({ ...note, id: "old", _seq: 7, updatedAt: "2026-11-09T08:00:00.000Z" });
  expect((await applySyncIdPlansForEngine(db)).dailyNotes).toMatchObject({ moved: 1 });
  expect(await readTable("dailyNotes")).toMatchObject([
    { id: `dn_${classroomId}_2026-11-09`, content: note.content, _dirty: 1 },
    { id: "old", _seq: 7, _dirty: 1, deletedAt: expect.any(String) },
  ]);
});
