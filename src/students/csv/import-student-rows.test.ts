import { expect, test } from "vitest";
import { db } from "@/store/core/db";
import { setReadOnlyMode } from "@/store/core/write-guards";
import { freshDatabase } from "@/testing/database";
import { readTable, seedClassroom, seedStudents } from "@/testing/seed";
import { importStudentRows } from "./import-student-rows";
import type { StudentCsvRow } from "./parse-student-csv";

freshDatabase();

const row = (line: number, fields: Partial<StudentCsvRow>): StudentCsvRow => ({
  line,
  classroomName: "",
  firstName: "زهرا",
  lastName: `محمدی ${line}`,
  ...fields,
});

test("adds the new students with all that the file tells, and passes over the others", async () => {
  const classroom = await seedClassroom();
  await seedStudents(classroom, 1, { firstName: "علی", lastName: "کریمی", nationalCode: "1234567891" });
  const result = await importStudentRows(
    [
      row(2, {
        birthdate: "2013-08-05",
        parentPhone: "09121234567",
        nationalCode: "0012345679",
        studentNumber: 7,
      }),
      row(3, { firstName: "علي", lastName: " كريمي" }),
      row(4, { nationalCode: "1234567891" }),
      row(5, { nationalCode: "0012345679" }),
      row(6, { birthdateUnreadable: true }),
      row(7, { lastName: "محمدی  2" }),
    ],
    classroom.id,
  );
  expect(result).toEqual({ added: 1, duplicates: 4, errors: 1 });
  expect(
    await db.students
      .where("classroomId")
      .equals(classroom.id)
      .filter((student) => student.firstName === "زهرا")
      .toArray(),
  ).toMatchObject([
    {
      lastName: "محمدی 2",
      birthdate: "2013-08-05",
      parentPhone: "09121234567",
      parentPhoneOwner: "father",
      nationalCode: "0012345679",
      studentNumber: 7,
      isActive: true,
    },
  ]);
});

test("the same file given in two tabs at once adds each student once", async () => {
  const classroom = await seedClassroom();
  const rows = [row(2, {}), row(3, {})];
  const results = await Promise.all([
    importStudentRows(rows, classroom.id),
    importStudentRows(rows, classroom.id),
  ]);
  expect(results.map(({ added }) => added).sort()).toEqual([0, 2]);
  expect(await readTable("students")).toHaveLength(2);
});

test("a refused write counts everybody whom it would have added, and adds nobody", async () => {
  const classroom = await seedClassroom();
  setReadOnlyMode(db.name, true);
  expect(await importStudentRows([row(2, {}), row(3, {})], classroom.id)).toEqual({
    added: 0,
    duplicates: 0,
    errors: 2,
  });
  expect(await readTable("students")).toEqual([]);
});
