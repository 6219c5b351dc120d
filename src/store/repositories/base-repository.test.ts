import { expect, onTestFinished, test, vi } from "vitest";
import { db, LocalDatabase } from "@/store/core/db";
import type { Student, Subject } from "@/store/core/records";
import { onReadOnlyBlocked, refreshArchiveLock, setReadOnlyMode } from "@/store/core/write-guards";
import { fixClock } from "@/testing/clock";
import { freshDatabase } from "@/testing/database";
import { seedClassroom, seedStudents, seedSubjects } from "@/testing/seed";
import { BaseDexieRepository } from "./base-repository";

freshDatabase();

class StudentRows extends BaseDexieRepository<Student> {
  constructor(tab: LocalDatabase = db) {
    super(tab.students, "Student");
  }
  rename(id: string, change: (name: string) => string) {
    return this.updateLive(id, (row) => ({ ...row, firstName: change(row.firstName) }));
  }
}
class SubjectRows extends BaseDexieRepository<Subject> {
  constructor() {
    super(db.subjects, "Subject");
  }
  rename(id: string, name: string) {
    return this.updateLive(id, (row) => ({ ...row, name }));
  }
}

test("two tabs that change one row at the same time lose nothing", async () => {
  const [student] = await seedStudents(await seedClassroom(), 1, { firstName: "" });
  const secondTab = new LocalDatabase(db.name);
  onTestFinished(() => secondTab.close());
  const letters = [..."ابپتثجچحخدذرزژسش"];
  await Promise.all(
    letters.map((letter, index) =>
      new StudentRows(index % 2 ? db : secondTab).rename(student?.id ?? "", (name) => name + letter),
    ),
  );
  const [stored] = await db.students.toArray();
  expect([...(stored?.firstName ?? "")].sort()).toEqual([...letters].sort());
  expect(stored?.version).toBe(1 + letters.length);
});

test("an update belongs to the transaction of its caller", async () => {
  const [student] = (await seedStudents(await seedClassroom(), 1)) as [Student];
  const undone = db.transaction("rw", db.students, async () => {
    await new StudentRows().rename(student.id, () => "دیگری");
    throw new Error("undo");
  });
  await expect(undone).rejects.toThrow("undo");
  expect(await db.students.toArray()).toEqual([student]);
});

test("deleted rows are there no more, and cannot be changed", async () => {
  fixClock("2026-11-09T08:00:00+03:30");
  const rows = new StudentRows();
  const [gone, kept] = (await seedStudents(await seedClassroom(), 2)) as [Student, Student];
  await rows.delete(gone.id);
  const deleted = await db.students.get(gone.id);
  expect(deleted).toEqual({ ...gone, deletedAt: "2026-11-09T04:30:00.000Z", version: 2, _dirty: 1 });
  await rows.softDelete(gone.id);
  await rows.softDelete("unknown");
  expect(await db.students.get(gone.id)).toEqual(deleted);
  expect(await db.students.count()).toBe(2);
  expect(await rows.getAll()).toEqual([kept]);
  expect(await rows.getById(gone.id)).toBeNull();
  await expect(rows.rename(gone.id, String)).rejects.toThrow("Student not found");
  await expect(rows.rename("unknown", String)).rejects.toThrow("Student not found");
});

test("rows that stay on the device are versioned but never sent", async () => {
  const subjects = new SubjectRows();
  await seedSubjects(5);
  expect(await subjects.rename("subj_g5_2", "ریاضیات")).toMatchObject({ name: "ریاضیات", version: 2 });
  setReadOnlyMode(db.name, true);
  expect(await subjects.softDeleteMany(["subj_g5_1", "subj_g5_2", "unknown"])).toEqual({
    deleted: 2,
    failed: 0,
  });
  const stored = await db.subjects.get("subj_g5_2");
  expect(stored).toMatchObject({ version: 3 });
  expect(stored).not.toHaveProperty("_dirty");
});

test("many rows are deleted at one moment, or as many as may be", async () => {
  const rows = new StudentRows();
  const blocked = vi.fn();
  onTestFinished(onReadOnlyBlocked(blocked));
  const classroom = await seedClassroom();
  const archived = await seedClassroom({ isActive: false, archivedAt: "2026-09-01T00:00:00.000Z" });
  const ids = (await seedStudents(classroom, 5)).map((row) => row.id);
  const [locked] = (await seedStudents(archived, 1)).map((row) => row.id);
  await refreshArchiveLock(db);
  const firstThree = ids.slice(0, 3);

  setReadOnlyMode(db.name, true);
  expect(await rows.softDeleteMany(firstThree)).toEqual({ deleted: 0, failed: 3 });
  expect(blocked).toHaveBeenCalledTimes(4);
  setReadOnlyMode(db.name, false);

  expect(await rows.softDeleteMany([...firstThree, "unknown"])).toEqual({ deleted: 3, failed: 0 });
  const times = (await db.students.bulkGet(firstThree)).map((row) => row?.deletedAt);
  expect(new Set(times).size).toBe(1);
  expect(await rows.softDeleteMany(firstThree)).toEqual({ deleted: 0, failed: 0 });

  const mixed = [...ids, locked ?? "", "unknown"];
  expect(await rows.softDeleteMany(mixed)).toEqual({ deleted: 2, failed: 2 });
  expect(await rows.getAll()).toMatchObject([{ id: locked }]);
});
