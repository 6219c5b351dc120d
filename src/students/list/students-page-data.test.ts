import { expect, test } from "vitest";
import { db } from "@/store/core/db";
import { createBaseEntity } from "@/store/core/ids";
import type { Student } from "@/store/core/records";
import { fixClock } from "@/testing/clock";
import { freshDatabase } from "@/testing/database";
import { seedAttendance, seedClassroom, seedStudents } from "@/testing/seed";
import { type StudentSortKey, sortStudents } from "./student-order";
import {
  buildAttendanceStats,
  loadStudentsPage,
  type StudentAttendanceStat,
  studentHintLabel,
} from "./students-page-data";

freshDatabase();

test("each student has the hint of what is overdue, assessment before contact", async () => {
  fixClock("2026-11-30T08:00:00+03:30");
  const classroom = await seedClassroom();
  const cases = [
    { assessed: "2026-11-09", written: "2026-01-01", hint: "۳ هفته بدون ارزیابی" },
    { assessed: "2026-11-10", written: "2026-10-16", hint: "۱ ماه بدون پیام به والدین" },
    { assessed: "2026-11-10", written: "2026-10-17", hint: undefined },
    { assessed: "2026-11-10", written: undefined, hint: undefined },
    { assessed: undefined, written: undefined, hint: "هنوز ارزیابی نشده" },
  ];
  const students = await seedStudents(classroom, cases.length);
  const hints = async () => {
    const { contextMap } = await loadStudentsPage();
    return students.map(({ id }) => studentHintLabel(contextMap.get(id)));
  };
  expect(await hints()).toEqual(cases.map(() => undefined));

  for (const [index, { assessed, written }] of cases.entries()) {
    const row = { ...createBaseEntity(), classroomId: classroom.id, studentId: students[index]?.id };
    if (assessed) await db.classroomQuestions.add({ ...row, subjectId: "math", date: assessed } as never);
    if (written) {
      await db.parentMessages.bulkAdd([
        { ...row, date: written },
        { ...row, ...createBaseEntity(), date: "2025-12-01" },
      ] as never);
    }
  }
  expect(await hints()).toEqual(cases.map(({ hint }) => hint));
});

test("days are counted for every student of the classroom, absences from the newest on", async () => {
  const classroom = await seedClassroom();
  const [often, never] = await seedStudents(classroom, 2);
  const gone = await seedStudents({ id: "elsewhere" }, 1);
  if (!often || !never) throw new Error("Nobody was seeded.");
  await seedAttendance([often], ["2026-11-08", "2026-11-10", "2026-11-09"], [often.id]);
  await seedAttendance([often, { ...(gone[0] ?? never), classroomId: classroom.id }], ["2026-11-11"]);
  await db.attendance.where("date").equals("2026-11-11").modify({ status: "late" });

  const stats = await buildAttendanceStats(classroom.id, [often, never]);
  expect(stats.size).toBe(2);
  expect(stats.get(never.id)).toMatchObject({ presentDays: 0, absentDays: 0, lateDays: 0 });
  expect(stats.get(often.id)).toMatchObject({ presentDays: 0, absentDays: 3, lateDays: 1 });
  expect(stats.get(often.id)?.absences.map(({ date }) => date)).toEqual([
    "2026-11-10",
    "2026-11-09",
    "2026-11-08",
  ]);
});

/** In the order of names, as they come from the store. */
const STUDENTS = [
  { id: "الف", birthdate: "2014-05-01", absent: 1, present: 9 },
  { id: "ب", birthdate: undefined, absent: 3, present: 7 },
  { id: "پ", birthdate: "2013-01-01", absent: 1, present: 9 },
  { id: "ت", birthdate: "2014-05-01", absent: undefined, present: undefined },
  { id: "ث", birthdate: undefined, absent: 0, present: 10 },
];

test.each<[StudentSortKey, string]>([
  ["lastName", "الف ب پ ت ث"],
  ["absentDesc", "ب الف پ ت ث"],
  ["absentAsc", "ت ث الف پ ب"],
  ["presentDesc", "ث الف پ ب ت"],
  ["presentAsc", "ت ب الف پ ث"],
  ["birthdateAsc", "پ الف ت ب ث"],
  ["birthdateAscReverse", "ت الف پ ب ث"],
])("the order %s", (key, order) => {
  const students = STUDENTS.map(
    ({ id, birthdate }) => ({ id, firstName: "", lastName: id, birthdate }) as Student,
  );
  const stats = new Map(
    STUDENTS.filter(({ absent }) => absent !== undefined).map(({ id, absent = 0, present = 0 }) => [
      id,
      {
        studentId: id,
        absentDays: absent,
        presentDays: present,
        lateDays: 0,
        absences: [],
      } satisfies StudentAttendanceStat,
    ]),
  );
  expect(sortStudents(students, key, stats).map(({ id }) => id)).toEqual(order.split(" "));
});
