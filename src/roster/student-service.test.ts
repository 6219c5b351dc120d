import Dexie from "dexie";
import { expect, onTestFinished, test, vi } from "vitest";
import { db } from "@/store/core/db";
import { repositories } from "@/store/repositories/repositories";
import { withClassroomSchoolLink, withStudentSchoolLink } from "@/store/rules/school-link";
import { freshDatabase } from "@/testing/database";
import { SCHOOL_LINK } from "@/testing/school-link";
import { seedClassroom, seedStudents } from "@/testing/seed";
import { studentService } from "./student-service";

freshDatabase();

test.each([
  ["a part of the last name", "ادر", true],
  ["first and last name", "مریم نا", true],
  ["last name first", "نادری مریم", false],
  ["the letters of another keyboard", "مريم نادری", true],
  ["the parent's phone in Persian digits", "۰۹۱۲", true],
  ["another phone, which an old file holds in Persian digits", "0935", true],
  ["a student number stored as a number", " 204 ", true],
  ["a number of nobody's", "777", false],
])("a search finds by %s: %s", async (_, query, isFound) => {
  const [student] = await seedStudents(await seedClassroom(), 1, {
    firstName: "مریم",
    lastName: "نادري",
    parentPhone: "09121112233",
    studentNumber: 1204,
    extraPhones: [{ owner: "mother", number: "۰۹۳۵۰۰۰۰۰۰۰" }],
  });
  expect(studentService.filterStudents(student ? [student] : [], query)).toHaveLength(isFound ? 1 : 0);
});

test("a blank search leaves the list as it is", async () => {
  const students = await seedStudents(await seedClassroom(), 3);
  expect(studentService.filterStudents(students, "  ")).toBe(students);
});

test("an edit leaves what the school holds as the school wrote it, until the student has left", async () => {
  const classroom = await seedClassroom();
  const [student] = await seedStudents(classroom, 1, { firstName: "مریم", lastName: "نادری" });
  if (!student) throw new Error("No student");
  await db.classrooms.put(withClassroomSchoolLink(classroom, SCHOOL_LINK));
  const link = {
    organizationId: SCHOOL_LINK.organizationId,
    orgStudentId: "os",
    fromSchool: ["name" as const],
  };
  await db.students.put(withStudentSchoolLink(student, link));

  const form = { firstName: "مرجان", lastName: "صابری", parentName: "رضا" };
  await studentService.updateStudent(student.id, form);
  expect(await studentService.getById(student.id)).toMatchObject({ firstName: "مریم", parentName: "رضا" });

  await db.students.put(withStudentSchoolLink(student, { ...link, departed: "left" }));
  await studentService.updateStudent(student.id, form);
  expect(await studentService.getById(student.id)).toMatchObject({ firstName: "مرجان", lastName: "صابری" });
});

test("a name that the school sends during an edit is not overwritten with the one before", async () => {
  const classroom = await seedClassroom({ schoolLink: SCHOOL_LINK });
  const [student] = await seedStudents(classroom, 1, { firstName: "مریم" });
  if (!student) throw new Error("No student");
  const link = {
    organizationId: SCHOOL_LINK.organizationId,
    orgStudentId: "os",
    fromSchool: ["name" as const],
  };
  await db.students.put(withStudentSchoolLink(student, link));

  let arrival: Promise<unknown> | undefined;
  const read = repositories.classroom.getById.bind(repositories.classroom);
  const spy = vi.spyOn(repositories.classroom, "getById").mockImplementation((id) => {
    arrival ??= Dexie.ignoreTransaction(() =>
      repositories.student.writeSchoolFields(student.id, (row) => ({ ...row, firstName: "مرجان" })),
    );
    return read(id);
  });
  onTestFinished(() => spy.mockRestore());
  await studentService.updateStudent(student.id, { firstName: "مریم", lastName: "نادری", parentName: "رضا" });
  await arrival;
  expect(await studentService.getById(student.id)).toMatchObject({ firstName: "مرجان", parentName: "رضا" });
});

test("the profile weighs positive against negative points and leaves general notes out", async () => {
  const [student] = await seedStudents(await seedClassroom(), 1);
  const studentId = student?.id ?? "";
  for (const type of ["positive", "negative", "negative", "general"] as const) {
    await repositories.studentNote.create({ studentId, title: "", content: "", type, date: "2026-11-09" });
  }
  expect(await studentService.getProfile(studentId)).toMatchObject({
    positiveCount: 1,
    negativeCount: 2,
    score: -1,
  });
  await studentService.deleteStudent(studentId);
  await expect(studentService.getProfile(studentId)).rejects.toThrow("دانش‌آموز یافت نشد");
});
