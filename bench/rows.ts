import { saveExam } from "@/assessment/exam/save-exam";
import { monthHasData } from "@/reports/month-has-data";
import { db } from "@/store/core/db";
import { repositories } from "@/store/repositories/repositories";
import { parseStudentCsv } from "@/students/csv/parse-student-csv";
import { studentCsvFile } from "@/students/csv/student-csv-file";
import { BareDatabase } from "./bare";
import { prepareCatchUpRow } from "./catch-up";
import { prepareClassroomRows } from "./classrooms";
import { preparePlanRows } from "./plans";
import { prepareSchoolRows } from "./schools";
import type { SeededYears } from "./seed";
import { prepareSyncRows } from "./sync";

/** One line of the table. `floor` does the same work with nothing of ours in between. */
export interface BenchRow {
  name: string;
  limit: string;
  run(round: number): Promise<unknown>;
  /** What has to go on beside it. Its own time doesn't count. */
  prepare?(round: number): Promise<unknown>;
  floor?(round: number): Promise<unknown>;
}

/** Whoever builds something that must be fast adds its row here. */
export async function prepareRows({ classroom, student, day, fullClass }: SeededYears): Promise<BenchRow[]> {
  const bare = await BareDatabase.open(db.name);
  const { attendance } = repositories;
  const today = (await attendance.getByDate(classroom, day)).map((row) => row.id);
  const list = classList(500);
  const existing = await repositories.student.getByClassroomId(classroom);
  const idOf = (round: number) => today[round % today.length] ?? "";

  const tap = (round: number) => attendance.updateStatus(idOf(round), round % 2 ? "absent" : "present");

  return [
    {
      name: "read one class and day (40 rows)",
      limit: "10 ms",
      run: () => attendance.getByDate(classroom, day),
      floor: () => bare.readAll("attendance", "[classroomId+date]", [classroom, day]),
    },
    {
      name: "read one student's year (174 rows)",
      limit: "15 ms",
      run: () => attendance.getByStudentId(student),
      floor: () => bare.readAll("attendance", "studentId", student),
    },
    {
      name: "read one class's year (6,960 rows)",
      limit: "1.2 × floor",
      run: () => attendance.getByClassroom(classroom),
      floor: () => bare.readAll("attendance", "classroomId", classroom),
    },
    {
      name: "count the unsent rows",
      limit: "10 ms",
      run: () => db.attendance.where("_dirty").equals(1).count(),
      floor: () => bare.count("attendance", "_dirty", 1),
    },
    {
      name: "store a tap on attendance",
      limit: "2 × floor",
      run: tap,
      floor: (round) => bare.readAndPut("attendance", [idOf(round)]),
    },
    {
      name: "store a day of 40 students",
      limit: "40 ms",
      run: (round) => attendance.bulkSave(newDay(classroom, round)),
      floor: () => bare.readAndPut("attendance", today),
    },
    {
      name: "store an exam with 40 results",
      limit: "60 ms",
      run: (round) => {
        const results = newDay(classroom, round).map(({ studentId }) => ({
          studentId,
          level: "good" as const,
        }));
        return saveExam({ classroomId: classroom, subjectId: "subj_g7_1", date: day }, results);
      },
    },
    {
      name: "read a class list of 500 students",
      limit: "500 ms",
      run: async () => parseStudentCsv(list, { existing, className: "" }),
    },
    {
      name: "search an empty month for records",
      limit: "150 ms",
      run: () => monthHasData(fullClass.classroom, "1404-12"),
    },
    ...(await preparePlanRows(3, bare)),
    await prepareCatchUpRow(4),
    ...(await prepareSyncRows(classroom, tap)),
    ...(await prepareSchoolRows()),
    ...(await prepareClassroomRows(fullClass.classroom, bare)),
  ];
}

function classList(length: number): Uint8Array {
  const rows = Array.from({ length }, (_, place) => ({
    classroomName: "چهارم الف",
    firstName: "مریم",
    lastName: `نادری ${place}`,
    nationalCode: "0012345679",
    birthdate: "2015-11-09",
    parentName: "رضا",
    parentPhone: "09121234567",
  }));
  return new TextEncoder().encode(studentCsvFile(rows).body);
}

function newDay(classroomId: string, round: number) {
  const date = `2030-01-${String(round + 1).padStart(2, "0")}`;
  return Array.from({ length: 40 }, (_, place) => ({
    classroomId,
    studentId: `${classroomId}-s${place}`,
    date,
    status: "present" as const,
  }));
}
