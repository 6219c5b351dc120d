import { getPerformanceLabel } from "@/shell/controls/performance-levels";
import type { CsvCell } from "@/shell/output/csv";
import { db } from "@/store/core/db";
import type { Classroom } from "@/store/core/records";
import { repositories } from "@/store/repositories/repositories";
import { jalaliDateString, toJalali } from "@/store/rules/dates";
import { toPersianDigits } from "@/store/rules/digits";
import { groupBy } from "@/store/rules/group-by";
import { gradingScaleFor, scoreOf } from "@/store/rules/scores";
import { byOldestDate, compareText } from "@/store/rules/text-order";

/* All classrooms in one table, for a spreadsheet. What belongs to a deleted classroom, student or exam is left out. */

type TableRow = readonly CsvCell[];

const STATUS: Readonly<Record<string, string>> = { present: "حاضر", absent: "غایب", late: "تأخیر" };

export async function attendanceTable(): Promise<TableRow[]> {
  const [classrooms, students] = await Promise.all([readClassrooms(), readStudents()]);
  const table: TableRow[] = [["کلاس", "نام دانش‌آموز", "تاریخ (شمسی)", "وضعیت", "موجه", "علت غیبت"]];
  for (const [className, namesakes] of groupBy(classrooms, ({ name }) => name)) {
    // One classroom after the other: a read of all years would hold the page up for seconds.
    const sheets = await Promise.all(namesakes.map(({ id }) => repositories.attendance.getByClassroom(id)));
    for (const [date, ofDay] of groupBy(sheets.flat().sort(byOldestDate), (row) => row.date)) {
      const day = shamsiDate(date);
      for (const { row, student } of inOrderOfNames(ofDay, students)) {
        const { status, excused, description } = row;
        const excusedCell = status === "absent" && excused !== undefined ? (excused ? "بله" : "خیر") : "";
        table.push([className, student.name, day, STATUS[status] ?? status, excusedCell, description]);
      }
    }
  }
  return table;
}

export async function examTable(): Promise<TableRow[]> {
  const [classrooms, students, exams, results, subjects, teacher] = await Promise.all([
    readClassrooms(),
    readStudents(),
    repositories.exam.getAll(),
    repositories.examResult.getAll(),
    // A deleted one keeps its name on the exams that were held in it.
    db.subjects.toArray(),
    repositories.teacher.getCurrent(),
  ]);
  const subjectNames = new Map(subjects.map(({ id, name }) => [id, name]));
  const resultsOf = groupBy(results, ({ examId }) => examId);
  const hasScores = (classrooms.length ? classrooms : [null]).some(
    (classroom) => gradingScaleFor(classroom, teacher) === "numeric20",
  );
  const scoreHeader = hasScores ? ["نمره"] : [];
  const table: TableRow[] = [
    ["کلاس", "درس", "عنوان ارزشیابی", "تاریخ (شمسی)", "نام دانش‌آموز", "سطح", ...scoreHeader, "توضیح"],
  ];
  for (const [className, namesakes] of groupBy(classrooms, ({ name }) => name)) {
    const ids = new Set(namesakes.map(({ id }) => id));
    const held = exams.filter(({ classroomId }) => ids.has(classroomId));
    for (const exam of held.sort((a, b) => byOldestDate(a, b) || compareText(a.id, b.id))) {
      const about = [className, subjectNames.get(exam.subjectId), exam.title, shamsiDate(exam.date)];
      for (const { row, student } of inOrderOfNames(resultsOf.get(exam.id) ?? [], students)) {
        const score = hasScores ? [scoreOf(row)] : [];
        table.push([...about, student.name, getPerformanceLabel(row.level), ...score, row.note]);
      }
    }
  }
  return table;
}

/** ۱۴۰۵/۰۸/۱۸, or nothing where no day is named. */
export function shamsiDate(date: string | undefined): string {
  const day = toJalali(date);
  return day.jy ? toPersianDigits(jalaliDateString(day).replaceAll("-", "/")) : "";
}

const byName = new Intl.Collator("fa");

async function readClassrooms(): Promise<Classroom[]> {
  return (await repositories.classroom.getAll()).sort((a, b) => byName.compare(a.name, b.name));
}

interface NamedStudent {
  name: string;
  /** In the alphabet. */
  place: number;
}

async function readStudents(): Promise<Map<string, NamedStudent>> {
  const students = (await repositories.student.getAll()).map(({ id, firstName, lastName }) => ({
    id,
    name: `${firstName ?? ""} ${lastName ?? ""}`.trim(),
  }));
  students.sort((a, b) => byName.compare(a.name, b.name));
  return new Map(students.map(({ id, name }, place) => [id, { name, place }]));
}

function inOrderOfNames<Row extends { studentId: string }>(
  rows: readonly Row[],
  students: ReadonlyMap<string, NamedStudent>,
): { row: Row; student: NamedStudent }[] {
  const known = rows.flatMap((row) => {
    const student = students.get(row.studentId);
    return student ? [{ row, student }] : [];
  });
  return known.sort((a, b) => a.student.place - b.student.place);
}
