import { expect, test } from "vitest";
import { db } from "@/store/core/db";
import { ArchivedClassroomError, refreshArchiveLock } from "@/store/core/write-guards";
import { SchoolWriteViolation } from "@/store/rules/school-write-guard";
import { freshDatabase } from "@/testing/database";
import { seedClassroom, seedStudents } from "@/testing/seed";
import { DexieStudentRepository } from "./student-repository";

freshDatabase();
const students = new DexieStudentRepository();

const input = { classroomId: "class", firstName: "زهرا", lastName: "احمدی" };
const schoolLink = { organizationId: "org", orgStudentId: "org-student" };

test.each([
  [
    "a phone without an owner is the father's",
    { parentPhone: "09120000000" },
    { parentPhoneOwner: "father" },
  ],
  ["an owner without a phone is dropped", { parentPhoneOwner: "mother" as const }, {}],
  [
    "a student number that repeats the national code is dropped",
    { nationalCode: "0012345678", studentNumber: 12345678 },
    {},
  ],
  ["an empty list of phones is dropped", { extraPhones: [], birthdate: "" }, {}],
])("%s", async (_, fields, kept) => {
  const { id } = await students.create({ ...input, ...fields });
  const stored = await db.students.get(id);
  expect(stored).toMatchObject({ ...input, ...kept, personId: id, isActive: true });
  const dropped = ["parentPhoneOwner", "studentNumber", "extraPhones", "birthdate"];
  for (const field of dropped.filter((name) => !(name in kept))) expect(stored).not.toHaveProperty(field);
});

test("an update takes the whole form", async () => {
  const { id } = await students.create({
    ...input,
    birthdate: "2015-05-03",
    studentNumber: 7,
    parentPhone: "09120000000",
    parentPhoneOwner: "mother",
    extraPhones: [{ owner: "father", number: "09130000000" }],
  });

  const renamed = await students.update({ id, firstName: "مریم", birthdate: "2015-05-03" });
  expect(renamed).toMatchObject({ firstName: "مریم", birthdate: "2015-05-03", parentPhoneOwner: "mother" });
  expect(renamed.extraPhones).toHaveLength(1);

  await students.update({ id, parentPhone: "09140000000", extraPhones: [], nationalCode: "0000000007" });
  const stored = await db.students.get(id);
  expect(stored).toMatchObject({ firstName: "مریم", parentPhone: "09140000000" });
  for (const field of ["birthdate", "parentPhoneOwner", "extraPhones", "studentNumber"]) {
    expect(stored).not.toHaveProperty(field);
  }
  await expect(students.update({ id: "missing" })).rejects.toThrow("Student not found");
});

test("the new school year adds, revives and leaves alone", async () => {
  const classroom = await seedClassroom();
  const [live, deleted] = await seedStudents(classroom, 2);
  if (!live || !deleted) throw new Error("Two students are needed");
  await students.softDelete(deleted.id);

  const next = { ...input, personId: "person" };
  const entries = [live.id, deleted.id, "new"].map((id) => ({ id, input: next }));
  expect(await students.createManyForNewYear(entries)).toEqual({ created: 2, existing: 1 });
  expect(await students.getById(live.id)).toEqual(live);
  expect(await students.getById(deleted.id)).toMatchObject({
    ...next,
    createdAt: deleted.createdAt,
    version: 3,
  });
  expect(await students.getById("new")).toMatchObject({ ...next, version: 1 });
  expect(await students.createManyForNewYear(entries)).toEqual({ created: 0, existing: 3 });
});

test("a student from the school comes once", async () => {
  const file = { specialNeeds: ["gifted" as const] };
  const [first, second] = await Promise.all([
    students.createFromSchool("from-school", input, schoolLink, file),
    students.createFromSchool("from-school", { ...input, firstName: "مریم" }, schoolLink),
  ]);
  expect(first).toMatchObject({ created: true, student: { ...input, schoolLink, schoolFile: file } });
  expect(second).toEqual({ created: false, student: first.student });
});

test("the school writes its own fields and no others", async () => {
  const { id, version } = await students.create({ ...input, studentNumber: 7 });
  const write = (change: object) => students.writeSchoolFields(id, (row) => ({ ...row, ...change }));
  for (const change of [{ isActive: false }, { classroomId: "other" }, { studentNumber: 8 }]) {
    await expect(write(change)).rejects.toThrow(SchoolWriteViolation);
  }
  expect(await write({ updatedAt: "2000-01-01T00:00:00.000Z" })).toMatchObject({ version });
  expect(await write({ firstName: "مریم", schoolLink })).toMatchObject({
    firstName: "مریم",
    version: version + 1,
  });
});

test("a student moves between classrooms but not out of an archived one", async () => {
  const classroom = await seedClassroom();
  const [student] = await seedStudents(classroom, 1);
  if (!student) throw new Error("A student is needed");
  expect(await students.moveToClassroom(student.id, classroom.id)).toBeNull();
  expect(await students.moveToClassroom("missing", "other")).toBeNull();
  expect(await students.moveToClassroom(student.id, "other")).toMatchObject({ classroomId: "other" });

  const archived = await seedClassroom({ archivedAt: "2026-09-01T00:00:00.000Z", isActive: false });
  const [old] = await seedStudents(archived, 1);
  await refreshArchiveLock(db);
  await expect(students.moveToClassroom(old?.id ?? "", "other")).rejects.toThrow(ArchivedClassroomError);
  await expect(students.createMany([input, { ...input, classroomId: archived.id }])).rejects.toThrow(
    ArchivedClassroomError,
  );
  expect(await students.getByClassroomId(input.classroomId)).toEqual([]);
});

test("a classroom's students come by name", async () => {
  for (const [firstName, lastName] of [
    ["رضا", "گلستانی"],
    ["زهرا", "ژیان"],
    ["علی", "پورمحمد"],
    ["آرش", "گلستانی"],
  ]) {
    await students.create({ ...input, firstName: firstName ?? "", lastName: lastName ?? "" });
  }
  const names = (await students.getByClassroomId(input.classroomId)).map((row) => row.firstName);
  expect(names).toEqual(["علی", "زهرا", "آرش", "رضا"]);
});
