import { expect, test } from "vitest";
import { db } from "@/store/core/db";
import type { ClassroomSchoolLink } from "@/store/core/records";
import { ArchivedClassroomError, refreshArchiveLock } from "@/store/core/write-guards";
import { SchoolWriteViolation } from "@/store/rules/school-write-guard";
import { freshDatabase } from "@/testing/database";
import { seedClassroom } from "@/testing/seed";
import { DexieClassroomRepository } from "./classroom-repository";

freshDatabase();
const classrooms = new DexieClassroomRepository();

const input = { name: "پنجم الف", grade: 5, academicYear: "۱۴۰۵-۱۴۰۶" };
const link: ClassroomSchoolLink = {
  organizationId: "org",
  orgClassroomId: "org-class",
  organizationName: "دبستان بهار",
  linkId: "link",
  assignmentId: "offer",
  kind: "homeroom",
  linkedAt: "2026-09-20T06:00:00.000Z",
};

test("a new classroom has no keys for what was left empty", async () => {
  const { id } = await classrooms.create({ ...input, rotationAnchor: "", mySubjectIds: [] });
  const stored = await db.classrooms.get(id);
  expect(stored).toMatchObject({ ...input, isActive: true, version: 1, _dirty: 1 });
  for (const field of ["rotationAnchor", "branch", "mySubjectIds", "yearStart", "archivedAt"]) {
    expect(stored).not.toHaveProperty(field);
  }
});

test("no subjects means all of them, also after an update", async () => {
  const { id } = await classrooms.create({ ...input, mySubjectIds: ["math"] });
  await classrooms.update({ id, mySubjectIds: [] });
  expect(await db.classrooms.get(id)).not.toHaveProperty("mySubjectIds");
});

test("an update removes a field given without a value and refuses what belongs to the device", async () => {
  const { id } = await classrooms.create({ ...input, rotationAnchor: "2026-09-19" });
  await classrooms.update({ id, rotationAnchor: undefined });
  expect(await db.classrooms.get(id)).not.toHaveProperty("rotationAnchor");

  await expect(classrooms.update({ id: "missing", isActive: true })).rejects.toThrow("isActive");
  await expect(classrooms.update({ id: "missing", name: "ششم" })).rejects.toThrow("Classroom not found");
});

test("the active classroom is chosen without a change to send", async () => {
  const classroom = await seedClassroom({ isActive: false });
  expect(await classrooms.getActive()).toBeNull();
  await classrooms.setLocalFields(classroom.id, { isActive: true });
  expect(await classrooms.getActive()).toEqual({ ...classroom, isActive: true });
});

test("two accepts of one offer make one classroom, and a deleted one stays deleted", async () => {
  const results = await Promise.all([
    classrooms.createFromSchool("from-offer", input, link),
    classrooms.createFromSchool("from-offer", { ...input, name: "پنجم ب" }, link),
  ]);
  expect(results.map(({ created }) => created)).toEqual([true, false]);
  expect(results[1].classroom).toEqual(results[0].classroom);
  expect(results[0].classroom).toMatchObject({ isActive: false, schoolLink: link });

  await classrooms.softDelete("from-offer");
  const deleted = await db.classrooms.get("from-offer");
  expect(await classrooms.createFromSchool("from-offer", input, link)).toEqual({
    classroom: deleted,
    created: false,
  });
});

test("the new school year revives a deleted classroom as a new one", async () => {
  const old = await seedClassroom({ branch: "math" });
  await classrooms.softDelete(old.id);
  const next = { ...input, yearStart: 1406, promotedFrom: "before" };
  const { classroom, created } = await classrooms.createForNewYear(old.id, next);
  expect(created).toBe(true);
  expect(classroom).toMatchObject({ ...next, createdAt: old.createdAt, deletedAt: null, version: 3 });
  expect(classroom).not.toHaveProperty("branch");

  const again = await classrooms.createForNewYear(old.id, { ...next, name: "ششم" });
  expect(again).toEqual({ classroom, created: false });
});

test("archiving keeps the first time and locks the classroom until it is taken back", async () => {
  const { id } = await seedClassroom();
  await classrooms.archive(id, "2026-09-01T00:00:00.000Z");
  const again = await classrooms.archive(id, "2027-09-01T00:00:00.000Z");
  expect(again).toMatchObject({ archivedAt: "2026-09-01T00:00:00.000Z", version: 2 });

  await refreshArchiveLock(db);
  await expect(classrooms.update({ id, name: "ششم" })).rejects.toThrow(ArchivedClassroomError);
  await classrooms.unarchive(id);
  await refreshArchiveLock(db);
  await classrooms.update({ id, name: "ششم" });
  expect(await db.classrooms.get(id)).not.toHaveProperty("archivedAt");
  await expect(classrooms.archive("missing", "")).rejects.toThrow("Classroom not found");
});

test("only a deleted classroom is restored", async () => {
  const { id } = await seedClassroom();
  expect(await classrooms.restoreDeleted(id)).toBeNull();
  expect(await classrooms.restoreDeleted("missing")).toBeNull();
  await classrooms.softDelete(id);
  expect(await classrooms.restoreDeleted(id)).toMatchObject({ id, deletedAt: null, version: 3 });
});

test("the school's write and the teacher's meet in one row", async () => {
  const { id } = await seedClassroom();
  await Promise.all([
    classrooms.writeSchoolLink(id, (row) => ({ ...row, schoolLink: link })),
    classrooms.update({ id, rotationAnchor: "2026-09-19" }),
    classrooms.writeSchoolLink(id, (row) => ({ ...row, mySubjectIds: ["math"] })),
  ]);
  expect(await classrooms.getById(id)).toMatchObject({
    schoolLink: link,
    rotationAnchor: "2026-09-19",
    mySubjectIds: ["math"],
    version: 4,
  });
});

test("the school changes nothing that is the teacher's", async () => {
  const classroom = await seedClassroom({ mySubjectIds: ["math"] });
  const { id } = classroom;
  const write = (change: object) => classrooms.writeSchoolLink(id, (row) => ({ ...row, ...change }));

  await expect(write({ name: "هفتم", rotationAnchor: "2026-09-19" })).rejects.toThrow("«rotationAnchor»");
  await expect(write({ mySubjectIds: ["art"] })).rejects.toThrow(SchoolWriteViolation);
  await expect(write({ mySubjectIds: ["art"] })).rejects.toThrow("mySubjectIds (پر بود)");
  expect(await write({})).toEqual(classroom);
  expect(await db.classrooms.get(id)).toEqual(classroom);
  expect(await classrooms.writeSchoolLink("missing", (row) => row)).toBeNull();
});
