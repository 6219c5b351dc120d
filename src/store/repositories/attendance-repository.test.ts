import { beforeEach, expect, test } from "vitest";
import { db } from "@/store/core/db";
import type { Attendance, Classroom, Student } from "@/store/core/records";
import {
  ArchivedClassroomError,
  ReadOnlyModeError,
  refreshArchiveLock,
  setReadOnlyMode,
} from "@/store/core/write-guards";
import { freshDatabase } from "@/testing/database";
import { seedAttendance, seedClassroom, seedStudents } from "@/testing/seed";
import { repositories } from "./repositories";

freshDatabase();
const attendance = repositories.attendance;
const TODAY = "2026-11-09";
const YESTERDAY = "2026-11-08";

let classroom: Classroom;
let students: Student[];
beforeEach(async () => {
  classroom = await seedClassroom();
  students = await seedStudents(classroom, 3);
});

const input = (student: Student | undefined, fields: Partial<Attendance> = {}) => ({
  classroomId: classroom.id,
  studentId: student?.id ?? "",
  date: TODAY,
  status: "present" as const,
  ...fields,
});

test("'all present' from a second tab leaves the absences of the first", async () => {
  const [ill, , late] = students;
  const absence = await attendance.create(
    input(ill, { status: "absent", excused: false, description: "تب" }),
  );
  const allPresent = students.map((student) => input(student));
  const [first, second] = await Promise.all([
    attendance.bulkSave(allPresent),
    attendance.bulkSave(allPresent),
  ]);
  expect(first[0]).toEqual(absence);
  expect(second).toEqual(first);
  expect(await attendance.create(input(late, { status: "late" }))).toEqual(first[2]);
  expect(await attendance.getByDate(classroom.id, TODAY)).toHaveLength(3);

  await attendance.delete(absence.id);
  expect(await attendance.create(input(ill))).toMatchObject({ status: "present", version: 1 });
});

test("one bulk save keeps one row for each student and day", async () => {
  const [a, b] = students;
  const rows = await attendance.bulkSave([
    input(a, { date: YESTERDAY, status: "late", excused: true }),
    input(b),
    input(b, { status: "absent" }),
  ]);
  expect(rows.map((row) => [row.date, row.status])).toEqual([
    [YESTERDAY, "late"],
    [TODAY, "present"],
    [TODAY, "present"],
  ]);
  expect(rows[0]).not.toHaveProperty("excused");
  expect(await db.attendance.count()).toBe(2);
});

test("a refused sheet stores nothing, even when all its rows exist", async () => {
  const sheet = students.map((student) => input(student));
  setReadOnlyMode(db.name, true);
  await expect(attendance.bulkSave(sheet)).rejects.toThrow(ReadOnlyModeError);
  expect(await db.attendance.count()).toBe(0);
  setReadOnlyMode(db.name, false);
  await attendance.bulkSave(sheet);
  await db.classrooms.update(classroom.id, { archivedAt: "2026-11-09T00:00:00.000Z" });
  await refreshArchiveLock(db);
  await expect(attendance.bulkSave(sheet)).rejects.toThrow(ArchivedClassroomError);
  await expect(attendance.create(input(students[0]))).rejects.toThrow(ArchivedClassroomError);
});

const EXCUSE = { excused: false, description: "تب" };

test.each<[string, (id: string) => Promise<Attendance>, object]>([
  [
    "update keeps the excuse",
    (id) => attendance.update({ id, status: "late" }),
    { status: "late", ...EXCUSE },
  ],
  ["a new status clears it", (id) => attendance.updateStatus(id, "late"), { status: "late" }],
  [
    "the same status keeps it",
    (id) => attendance.updateStatus(id, "absent"),
    { status: "absent", ...EXCUSE },
  ],
  [
    "an absence takes a new answer",
    (id) => attendance.updateAbsenceFields(id, { excused: true }),
    { status: "absent", excused: true, description: "تب" },
  ],
  [
    "an answer can be taken back",
    (id) => attendance.updateAbsenceFields(id, { excused: undefined }),
    { status: "absent", description: "تب" },
  ],
  [
    "who is late has no excuse to give",
    async (id) => {
      await attendance.update({ id, status: "late" });
      return attendance.updateAbsenceFields(id, { excused: true });
    },
    { status: "late" },
  ],
])("%s", async (_, change, expected) => {
  const { id, classroomId, studentId, date } = await attendance.create(
    input(students[0], { status: "absent", ...EXCUSE }),
  );
  await change(id);
  const { createdAt, updatedAt, deletedAt, version, _dirty, ...stored } = (await db.attendance.get(
    id,
  )) as Attendance;
  expect(stored).toStrictEqual({ id, classroomId, studentId, date, ...expected });
});

test("an unknown row cannot be changed", async () => {
  for (const change of [
    attendance.update({ id: "unknown", status: "late" }),
    attendance.updateStatus("unknown", "late"),
    attendance.updateAbsenceFields("unknown", {}),
  ]) {
    await expect(change).rejects.toThrow("Attendance not found");
  }
});

test("rows are found by day, student and classroom; a deleted day is gone", async () => {
  const [a] = students as [Student];
  await seedAttendance(students, [TODAY, YESTERDAY], [a.id]);
  await seedAttendance(await seedStudents({ id: "other" }, 2), [TODAY]);
  expect(await attendance.getByClassroom(classroom.id)).toHaveLength(6);
  expect((await attendance.getByStudentId(a.id)).map((row) => row.date)).toEqual([YESTERDAY, TODAY]);
  expect(await attendance.getStudentAttendance(a.id, TODAY)).toMatchObject({ date: TODAY, status: "absent" });

  expect(await attendance.deleteByDate(classroom.id, TODAY)).toBe(3);
  expect(await attendance.deleteByDate(classroom.id, TODAY)).toBe(0);
  expect(await attendance.hasAttendanceForDate(classroom.id, TODAY)).toBe(false);
  expect(await attendance.hasAttendanceForDate(classroom.id, YESTERDAY)).toBe(true);
  expect(await attendance.getStudentAttendance(a.id, TODAY)).toBeNull();
  expect(await db.attendance.where("_dirty").equals(1).count()).toBe(3);
});
