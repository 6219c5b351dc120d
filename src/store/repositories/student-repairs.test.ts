import { expect, test } from "vitest";
import { db } from "@/store/core/db";
import { ReadOnlyModeError, refreshArchiveLock, setReadOnlyMode } from "@/store/core/write-guards";
import { freshDatabase } from "@/testing/database";
import { seedClassroom, seedStudents } from "@/testing/seed";
import { repairNationalCodeCopies, repairShamsiBirthdates, repairStudents } from "./student-repairs";

freshDatabase();

const copiedCode = { nationalCode: "0012345678", studentNumber: "۰۰۱۲۳۴۵۶۷۸" };

test("students of archived classrooms are repaired, deleted and sound ones are left alone", async () => {
  const archived = await seedClassroom({ archivedAt: "2026-09-01T00:00:00.000Z" });
  const [copied] = await seedStudents(archived, 1, copiedCode);
  const [jalali] = await seedStudents(archived, 1, { birthdate: "1394/02/13" });
  const untouched = [
    ...(await seedStudents(archived, 1, { ...copiedCode, studentNumber: 7, birthdate: "2015-05-03" })),
    ...(await seedStudents(archived, 1, { ...copiedCode, birthdate: "1394/02/13" })),
  ];
  await db.students.update(untouched[1]?.id ?? "", { deletedAt: "2026-09-01T00:00:00.000Z" });
  await refreshArchiveLock(db);

  expect(await repairNationalCodeCopies(db)).toEqual({ repaired: 1 });
  expect(await repairShamsiBirthdates(db)).toEqual({ repaired: 1 });
  expect(await db.students.get(copied?.id ?? "")).not.toHaveProperty("studentNumber");
  expect(await db.students.get(jalali?.id ?? "")).toMatchObject({ birthdate: "2015-05-03", _dirty: 1 });
  expect(await db.students.where("_dirty").equals(1).count()).toBe(2);
  expect(await repairStudents(db)).toEqual({ repaired: 0 });
});

test("one read mends both faults of a row, and read-only mode leaves them for later", async () => {
  const classroom = await seedClassroom();
  const [student] = await seedStudents(classroom, 1, { ...copiedCode, birthdate: "۱۳۹۴/۲/۱۳" });
  setReadOnlyMode(db.name, true);
  await expect(repairStudents(db)).rejects.toThrow(ReadOnlyModeError);
  expect(await db.students.toArray()).toEqual([student]);

  setReadOnlyMode(db.name, false);
  expect(await repairStudents(db)).toEqual({ repaired: 1 });
  const stored = await db.students.get(student?.id ?? "");
  expect(stored).toMatchObject({ birthdate: "2015-05-03", version: 2 });
  expect(stored).not.toHaveProperty("studentNumber");
});
