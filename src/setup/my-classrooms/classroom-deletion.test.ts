import { expect, test, vi } from "vitest";
import { getActiveClassroomId } from "@/shell/classroom/active-classroom";
import { db } from "@/store/core/db";
import { createBaseEntity, now } from "@/store/core/ids";
import type { BaseEntity } from "@/store/core/records";
import { setReadOnlyMode } from "@/store/core/write-guards";
import { repositories } from "@/store/repositories/repositories";
import { fixClock } from "@/testing/clock";
import { freshDatabase } from "@/testing/database";
import { SCHOOL_LINK } from "@/testing/school-link";
import { seedAttendance, seedClassroom, seedStudents } from "@/testing/seed";
import {
  classroomDeletePreview,
  deleteClassroom,
  deleteErrorText,
  isNameConfirmed,
  listDeletedClassrooms,
  restoreDeletedClassroom,
} from "./classroom-deletion";
import { CLASSROOM_CHILD_TABLES, classroomHasHistory } from "./classroom-rows";

freshDatabase();
const DELETION = "2026-11-09T08:00:00+03:30";
/** Of a full classroom: its own, one of each kind, and a second student's. */
const ROWS = CLASSROOM_CHILD_TABLES.length + 2;
const tableOf = (name: string) => db.table<BaseEntity, string>(name);

/** A classroom with one student and one row more of each kind. */
async function seedFullClassroom(name: string) {
  const classroom = await seedClassroom({ name });
  const [student] = await seedStudents(classroom, 1);
  const exam = createBaseEntity();
  for (const table of CLASSROOM_CHILD_TABLES) {
    const { id } = table === "exams" ? exam : createBaseEntity();
    await tableOf(table).add({
      ...createBaseEntity(),
      ...(table === "examResults" || table === "studentNotes" ? {} : { classroomId: classroom.id }),
      id,
      studentId: student?.id,
      examId: exam.id,
      subjectId: "subject",
      lessonContentId: "topic",
      date: "2026-11-08",
    } as BaseEntity);
  }
  return classroom;
}

async function readAll() {
  const tables = ["classrooms", ...CLASSROOM_CHILD_TABLES];
  const rows = await Promise.all(tables.map((table) => tableOf(table).toArray()));
  return rows.flat();
}
const countDeleted = async () => (await readAll()).filter(({ deletedAt }) => deletedAt).length;

test("a classroom goes with all its rows, and comes back with just those that went with it", async () => {
  fixClock("2026-11-09T07:50:00+03:30");
  const other = await seedFullClassroom("ششم");
  const classroom = await seedFullClassroom("پنجم الف");
  const [left] = await seedStudents(classroom, 1, { firstName: "رفته" });
  await repositories.student.softDelete(left?.id ?? "");
  const [day] = await db.attendance.where("classroomId").equals(classroom.id).toArray();
  if (day) await db.attendance.add({ ...day, id: "-first", deletedAt: now() });
  fixClock(DELETION);
  expect(await classroomDeletePreview(classroom.id)).toEqual({
    students: 2,
    attendanceDays: 1,
    lessonRecords: 1,
    exams: 1,
    questions: 1,
    notes: 1,
    homework: 1,
    messages: 1,
    meetings: 1,
  });

  expect(await deleteClassroom(classroom.id, "پنجم الف")).toEqual({ deleted: ROWS, activeAfter: other.id });
  expect(await countDeleted()).toBe(ROWS + 2);
  expect(await listDeletedClassrooms(new Date(DELETION))).toMatchObject([
    {
      classroom: { id: classroom.id, isActive: false },
      students: 2,
      attendanceDays: 1,
      exams: 1,
      daysLeft: 30,
    },
  ]);
  expect((await repositories.classroom.getAll()).map(({ id }) => id)).toEqual([other.id]);

  expect(await restoreDeletedClassroom(classroom.id)).toBe(ROWS);
  expect((await readAll()).filter(({ deletedAt }) => deletedAt)).toMatchObject([
    { id: left?.id },
    { id: "-first" },
  ]);
  expect(await getActiveClassroomId()).toBe(other.id);
  expect(await restoreDeletedClassroom(classroom.id)).toBe(0);
});

test("the only classroom leaves none, and is the active one again when it returns", async () => {
  const { id } = await seedClassroom({ name: "تنها" });
  expect(await deleteClassroom(id, "تنها")).toEqual({ deleted: 1, activeAfter: undefined });
  expect(await getActiveClassroomId()).toBeUndefined();
  expect(await restoreDeletedClassroom(id)).toBe(1);
  expect(await getActiveClassroomId()).toBe(id);
});

test("students come back with their classroom also where another device has deleted them days after it", async () => {
  const classroom = await seedClassroom({ name: "الف" });
  const [student] = await seedStudents(classroom, 1);
  fixClock(DELETION);
  await deleteClassroom(classroom.id, "الف");
  await db.students.update(student?.id ?? "", { deletedAt: "2026-11-20T08:00:00.000Z" });
  expect(await restoreDeletedClassroom(classroom.id)).toBe(2);
});

test("a mark that she gave anew where the deletion wasn't known yet comes back alone", async () => {
  const classroom = await seedClassroom({ name: "الف" });
  const students = await seedStudents(classroom, 1);
  const [first] = await seedAttendance(students, ["2026-11-01"]);
  fixClock(DELETION);
  await deleteClassroom(classroom.id, "الف");
  await db.attendance.update(first?.id ?? "", { deletedAt: "2026-11-20T08:00:00.000Z" });
  const [second] = await seedAttendance(students, ["2026-11-01", "2026-11-02"]);
  expect(await listDeletedClassrooms(new Date(DELETION))).toMatchObject([{ students: 1, attendanceDays: 2 }]);
  await restoreDeletedClassroom(classroom.id);
  expect(await repositories.attendance.getByDate(classroom.id, "2026-11-01")).toMatchObject([
    { id: second?.id },
  ]);
});

test.each([
  [29 * 24 + 1, 0, 1],
  [24, 0, 29],
  [30 * 24, 0, 1],
  [30 * 24, 1, undefined],
])("%i hours and %i ms after the deletion %s days are left", async (hours, rest, daysLeft) => {
  fixClock(DELETION);
  const { id } = await seedClassroom({ name: "الف" });
  await deleteClassroom(id, "الف");
  const time = new Date(Date.parse(DELETION) + hours * 3_600_000 + rest);
  expect((await listDeletedClassrooms(time)).map((entry) => entry.daysLeft)).toEqual(
    daysLeft ? [daysLeft] : [],
  );
  fixClock(time.toISOString());
  expect(await restoreDeletedClassroom(id)).toBe(daysLeft ? 1 : 0);
});

test.each([
  ["كلاس  علي 5", "کلاس علی ۵", true],
  [" گل‌ها ", "گل ها", true],
  ["Class a", "Class A", false],
  ["", " ", false],
])("typed as «%s» the name «%s» is confirmed: %s", (typed, name, isConfirmed) => {
  expect(isNameConfirmed(typed, name)).toBe(isConfirmed);
});

test.each([
  ["another name", {}, "ب", "نام کلاس درست نوشته نشد."],
  ["an archived classroom", { archivedAt: DELETION }, "الف", "کلاس بایگانی است؛ اول از بایگانی برش گردان."],
  [
    "a school's classroom",
    { schoolLink: SCHOOL_LINK },
    "الف",
    "کلاس با مدرسه پیوند دارد؛ اول پیوند را قطع کن.",
  ],
])("%s is refused", async (_, fields, typed, sentence) => {
  const { id } = await seedClassroom({ name: "الف", ...fields });
  await expect(deleteClassroom(id, typed).catch(deleteErrorText)).resolves.toBe(sentence);
  expect(await countDeleted()).toBe(0);
});

test("a deletion that fails on the way, or may not be, has changed nothing", async () => {
  const { id } = await seedFullClassroom("الف");
  const write = vi.spyOn(db.classrooms, "put").mockRejectedValueOnce(new Error("full"));
  await expect(deleteClassroom(id, "الف").catch(deleteErrorText)).resolves.toMatch("چیزی عوض نشد");
  write.mockRestore();
  setReadOnlyMode(db.name, true);
  await expect(deleteClassroom(id, "الف").catch(deleteErrorText)).resolves.toMatch("فقط‌خواندنی");
  expect(await countDeleted()).toBe(0);
});

test("students alone are no history, each kind of record is", async () => {
  const classroom = await seedClassroom();
  const [student] = await seedStudents(classroom, 1);
  expect(await classroomHasHistory(classroom.id)).toBe(false);
  const [row] = await seedAttendance(student ? [student] : [], ["2026-11-08"]);
  expect(await classroomHasHistory(classroom.id)).toBe(true);
  await repositories.attendance.softDelete(row?.id ?? "");
  expect(await classroomHasHistory(classroom.id)).toBe(false);
  for (const table of ["lessonRecords", "classroomQuestions", "exams", "homework", "studentNotes"]) {
    const record = { classroomId: classroom.id, studentId: student?.id, subjectId: "s", date: "2026-11-08" };
    const { id } = createBaseEntity();
    await tableOf(table).add({ ...createBaseEntity(), ...record, id });
    expect(await classroomHasHistory(classroom.id), table).toBe(true);
    await tableOf(table).delete(id);
  }
});
