import type { Branch } from "@/store/core/records";
import { gradeHasBranches } from "@/store/rules/grades";
import type { ScheduleCell } from "@/store/rules/school-schedule";
import { comparable } from "./csv-table";
import { readBranch, readGrade, readSchoolDay, subjectsOf } from "./labels";
import type { OfficeFiles, OfficeRow } from "./office-files";

export interface ListedClass {
  name: string;
  grade: number;
  branch: Branch | null;
  /** Null when the office sends no timetables. */
  cells: ScheduleCell[] | null;
}

/** By the office's own codes. */
export type Classes = Map<string, ListedClass>;

const LESSONS = ["زنگ ۱", "زنگ ۲", "زنگ ۳", "زنگ ۴", "زنگ ۵"] as const;

/** Undefined when there is no such list: then every line of the other files would be wrong. */
export function readClasses(files: OfficeFiles): Classes | undefined {
  const table = files.open<"کد کلاس" | "نام کلاس" | "پایه" | "رشته">(
    "classes.csv",
    ["کد کلاس", "نام کلاس", "پایه"],
    ["رشته"],
  );
  if (!table) return undefined;
  const classes: Classes = new Map();
  for (const { cells, refuse } of table.rows) {
    const code = keyOf(cells["کد کلاس"]);
    const name = cells["نام کلاس"];
    const grade = readGrade(cells.پایه);
    const branch = gradeHasBranches(grade) ? readBranch(cells.رشته) : null;
    if (!code) refuse(`"کد کلاس" is empty.`);
    if (classes.has(code)) refuse(`the class code "${cells["کد کلاس"]}" is used twice.`);
    if (!name) refuse(`"نام کلاس" is empty.`);
    if (!grade) refuse(`the application has no grade "${cells.پایه}".`);
    if (branch === undefined) refuse(`the application has no branch "${cells.رشته}".`);
    classes.set(code, { name, grade: grade ?? 0, branch: branch ?? null, cells: null });
  }
  return classes;
}

/** Gives each class its lessons. Says whether some of them alternate. */
export function readTimetable(files: OfficeFiles, classes: Classes | undefined): boolean {
  const table = files.openIfSent("timetable.csv", ["کد کلاس", "روز", ...LESSONS]);
  if (!table) return false;
  for (const listed of classes?.values() ?? []) listed.cells = [];
  const seen = new Set<string>();
  for (const row of table.rows) {
    const { cells, refuse } = row;
    const classCode = classCodeOf(row, classes);
    const dayOfWeek = readSchoolDay(cells.روز);
    if (!dayOfWeek) refuse(`the application has no school day "${cells.روز}".`);
    else if (seen.has(`${dayOfWeek} ${classCode}`))
      refuse("there is an earlier line for the same class and day.");
    seen.add(`${dayOfWeek} ${classCode}`);

    const listed = classes?.get(classCode);
    for (const [index, column] of LESSONS.entries())
      for (const [name, weekParity] of weeksOf(cells[column])) {
        const [subjectId] = readSubjects(row, listed, name);
        if (subjectId && dayOfWeek)
          listed?.cells?.push({ dayOfWeek, lessonOrder: index + 1, subjectId, weekParity });
      }
  }
  return [...(classes?.values() ?? [])].some(({ cells }) => cells?.some(({ weekParity }) => weekParity));
}

/** "هنر / ورزش" alternates, the odd week first. Either side may be empty. */
function weeksOf(cell: string): [name: string, weekParity: ScheduleCell["weekParity"]][] {
  const [odd = "", even = odd] = cell.split(/\/(.*)/).map((name) => name.trim());
  const weeks: ReturnType<typeof weeksOf> =
    odd === even
      ? [[odd, null]]
      : [
          [odd, "odd"],
          [even, "even"],
        ];
  return weeks.filter(([name]) => name !== "");
}

/** The ids of the subjects that a line names. */
export function readSubjects(
  { refuse }: Pick<OfficeRow<never>, "refuse">,
  listed: ListedClass | undefined,
  cell: string,
) {
  if (!listed) return [];
  const idOf = subjectsOf(listed);
  return partsOf(cell).flatMap((name) => {
    const id = idOf(name);
    if (!id) refuse(`the application has no subject "${name}" for the class "${listed.name}".`);
    return id ?? [];
  });
}

export function classCodeOf({ cells, refuse }: OfficeRow<"کد کلاس">, classes: Classes | undefined): string {
  const code = keyOf(cells["کد کلاس"]);
  if (classes && !classes.has(code)) refuse(`the class "${cells["کد کلاس"]}" isn't in classes.csv.`);
  return code;
}

/** A spreadsheet that takes a code for a number drops its leading zeros, in one file and not in the other. */
export const keyOf = (cell: string) => comparable(cell).replace(/^0+(?=\d+$)/, "");

export const partsOf = (cell: string) =>
  cell
    .split(/[،,؛;·]/)
    .map((part) => part.trim())
    .filter(Boolean);
