import { expect, test } from "vitest";
import { db } from "@/store/core/db";
import type { Classroom } from "@/store/core/records";
import { setReadOnlyMode } from "@/store/core/write-guards";
import { repositories } from "@/store/repositories/repositories";
import { fixClock } from "@/testing/clock";
import { freshDatabase } from "@/testing/database";
import { catchDownloads, textOf } from "@/testing/downloads";
import { installPhone } from "@/testing/fake-phone";
import { seedAttendance, seedClassroom, seedStudents, seedSubjects } from "@/testing/seed";
import { buildExportFile, exportData } from "./export-data";
import { shamsiDate } from "./export-tables";

freshDatabase();

/** The rows under the header, as they stand in the file. */
async function linesOf(kind: "attendance" | "exams"): Promise<string[]> {
  const { body } = await buildExportFile(kind);
  expect(body.startsWith("\uFEFFکلاس,")).toBe(true);
  expect(body.endsWith("\r\n")).toBe(true);
  return body.split("\r\n").slice(1, -1);
}

async function named(classroom: Classroom, ...names: [string, string?][]) {
  const students = await seedStudents(classroom, names.length);
  const rows = students.map((student, place) => {
    const [firstName = "", lastName = ""] = names[place] ?? [];
    return { ...student, firstName, lastName };
  });
  await db.students.bulkPut(rows);
  return rows;
}

test("attendance goes by classroom, day and name, without what was deleted", async () => {
  const fifth = await seedClassroom({ name: "پنجم الف" });
  const first = await seedClassroom({ name: "اول ب" });
  const gone = await seedClassroom({ name: "ب" });
  await db.classrooms.update(gone.id, { deletedAt: "2026-10-07T08:00:00.000Z" });
  const [reza, parisa, left] = await named(fifth, ["رضا", "کریمی"], ["پریسا"], ["الهه", "نادری"]);
  await repositories.student.softDelete(left?.id ?? "");
  const late = await seedAttendance(
    [reza, parisa, left].filter((one) => one !== undefined),
    ["2026-10-06"],
  );
  const [early] = await seedAttendance(await named(fifth, ["یلدا", "=SUM"]), ["2026-03-21"]);
  await seedAttendance(await named(first, ["آرش", "ب"]), ["2026-12-01"]);
  await seedAttendance(await named(gone, ["آرش", "ب"]), ["2026-10-06"]);
  await db.attendance.update(late[0]?.id ?? "", {
    status: "absent",
    excused: false,
    description: 'سفر، "مشهد"',
  });
  await db.attendance.update(late[1]?.id ?? "", { status: "late" });
  await db.attendance.update(early?.id ?? "", { status: "absent" });

  expect(await linesOf("attendance")).toEqual([
    "اول ب,آرش ب,۱۴۰۵/۰۹/۱۰,حاضر,,",
    "پنجم الف,یلدا =SUM,۱۴۰۵/۰۱/۰۱,غایب,,",
    "پنجم الف,پریسا,۱۴۰۵/۰۷/۱۴,تأخیر,,",
    'پنجم الف,رضا کریمی,۱۴۰۵/۰۷/۱۴,غایب,خیر,"سفر، ""مشهد"""',
  ]);
});

test("results have a column of scores as soon as one classroom is marked out of 20", async () => {
  const classroom = await seedClassroom({ name: "پنجم الف", grade: 5 });
  const [subject] = await seedSubjects(5);
  const [zahra, ali] = await named(classroom, ["زهرا", "کریمی"], ["علی", "نادری"]);
  const exam = { classroomId: classroom.id, subjectId: subject?.id ?? "", date: "2026-10-06" };
  const spelling = await repositories.exam.create({ ...exam, title: "املا" });
  const gone = await repositories.exam.create(exam);
  const result = { examId: spelling.id, level: "good", score: 15.25 } as const;
  await repositories.examResult.bulkSave([
    { ...result, studentId: ali?.id ?? "", note: "کوشا" },
    { ...result, studentId: zahra?.id ?? "" },
    { ...result, studentId: ali?.id ?? "", examId: gone.id },
  ]);
  await repositories.exam.softDelete(gone.id);
  await db.subjects.update(exam.subjectId, { deletedAt: "2026-10-07T08:00:00.000Z" });

  expect(await linesOf("exams")).toEqual([
    "پنجم الف,فارسی,املا,۱۴۰۵/۰۷/۱۴,زهرا کریمی,خوب,",
    "پنجم الف,فارسی,املا,۱۴۰۵/۰۷/۱۴,علی نادری,خوب,کوشا",
  ]);
  await seedClassroom({ name: "هفتم", grade: 7 });
  expect(await linesOf("exams")).toEqual([
    "پنجم الف,فارسی,املا,۱۴۰۵/۰۷/۱۴,زهرا کریمی,خوب,15.25,",
    "پنجم الف,فارسی,املا,۱۴۰۵/۰۷/۱۴,علی نادری,خوب,15.25,کوشا",
  ]);
});

test.each([
  ["2026-03-21", "۱۴۰۵/۰۱/۰۱"],
  ["", ""],
  ["2026-00-10", ""],
  ["soon", ""],
  [undefined, ""],
])("the day of %j reads %j", (date, text) => {
  expect(shamsiDate(date)).toBe(text);
});

test("a phone keeps both backups of a day, and a device that may only be read gives them too", async () => {
  fixClock("2026-11-09T08:00:00+03:30");
  const phone = installPhone();
  setReadOnlyMode(db.name, true);
  const saved = { result: "saved", location: "Documents/Dorvik" };
  expect(await exportData("json", "save")).toEqual(saved);
  expect(await exportData("json", "save")).toEqual(saved);
  expect(await exportData("attendance", "save")).toEqual(saved);
  expect(await exportData("attendance", "save")).toEqual(saved);
  expect([...phone.files.keys()]).toEqual([
    "documents/Dorvik/dorvik-data-1405-08-18.json",
    "documents/Dorvik/dorvik-data-1405-08-18-2.json",
    "documents/Dorvik/dorvik-attendance-1405-08-18.csv",
  ]);
});

test("a browser downloads, whichever button was pressed", async () => {
  const downloads = catchDownloads();
  await seedClassroom({ name: "پنجم الف" });
  expect(await exportData("json", "share")).toEqual({ result: "downloaded", location: "" });
  expect(JSON.parse(await textOf(downloads[0]))).toMatchObject({
    formatVersion: 2,
    data: { classrooms: [{ name: "پنجم الف" }] },
  });
});
