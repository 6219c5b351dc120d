import type { Branch, WeekParity } from "@/store/core/records";
import { toPersianDigits } from "@/store/rules/digits";
import { gradeHasBranches, isSecondaryGrade } from "@/store/rules/grades";
import { secondaryCurriculumOf } from "@/store/rules/secondary-curriculum";

export const WEEK_LABEL: Readonly<Record<WeekParity, string>> = { odd: "هفته‌ی فرد", even: "هفته‌ی زوج" };

/** The most lessons that a day of a secondary class can have. */
export const MAX_SECONDARY_BELLS = 5;

/** Saturday is day 1, Wednesday day 5. */
type LessonsPerDay = Readonly<Record<number, number>>;

const PRIMARY_LESSONS_PER_DAY: LessonsPerDay = { 1: 5, 2: 5, 3: 5, 4: 5, 5: 4 };

/** Official lessons a week in grades 1 to 6. A half is the mean of an odd and an even week. */
const PRIMARY_WEEKLY_SESSIONS: ReadonlyMap<string, readonly number[]> = new Map([
  ["فارسی", [11, 8, 8, 7, 7, 5]],
  ["ریاضی", [5, 5, 4, 4, 4, 4]],
  ["علوم", [3, 3, 2.5, 3, 3, 2]],
  ["قرآن", [1, 2, 2, 2, 2, 2]],
  ["هدیه‌های آسمانی", [0, 2, 2, 2, 2, 2]],
  ["مطالعات اجتماعی", [0, 0, 2, 2.5, 2.5, 3]],
  ["هنر", [2, 2, 1.5, 1.5, 1.5, 2]],
  ["ورزش", [2, 2, 2, 2, 2, 2]],
  ["تفکر و پژوهش", [0, 0, 0, 0, 0, 1]],
  ["کار و فناوری", [0, 0, 0, 0, 0, 1]],
]);

const PARITY_WEEKLY_SESSIONS: readonly ({ grade: number; name: string } & Record<WeekParity, number>)[] = [
  { grade: 3, name: "علوم", odd: 3, even: 2 },
  { grade: 3, name: "هنر", odd: 1, even: 2 },
  { grade: 4, name: "مطالعات اجتماعی", odd: 3, even: 2 },
  { grade: 4, name: "هنر", odd: 1, even: 2 },
  { grade: 5, name: "مطالعات اجتماعی", odd: 3, even: 2 },
  { grade: 5, name: "هنر", odd: 1, even: 2 },
];

/** The official number of lessons a week, possibly a half where odd and even weeks differ; 0 means that there is none. */
export function getRequiredSessions(
  grade: number | undefined,
  subjectName: string,
  weekParity?: WeekParity | null,
  branch?: Branch,
): number {
  if (grade === undefined) return 0;
  if (isSecondaryGrade(grade)) {
    return secondaryCurriculumOf(grade, branch).find(([name]) => name === subjectName)?.[1] ?? 0;
  }
  const split = splitOf(grade, subjectName);
  if (weekParity && split) return split[weekParity];
  return PRIMARY_WEEKLY_SESSIONS.get(subjectName)?.[grade - 1] ?? 0;
}

/** Whether odd and even weeks officially differ in this subject. */
export function isParitySubject(grade: number | undefined, subjectName: string): boolean {
  return splitOf(grade, subjectName) !== undefined;
}

function splitOf(grade: number | undefined, subjectName: string) {
  return PARITY_WEEKLY_SESSIONS.find((split) => split.grade === grade && split.name === subjectName);
}

export function formatSessionsFa(count: number): string {
  const digits = Number.isInteger(count) ? String(count) : count.toFixed(1).replace(".", "٫");
  return toPersianDigits(digits);
}

export function lessonsPerDayFor(grade?: number, bells?: number): LessonsPerDay {
  if (grade === undefined || !isSecondaryGrade(grade)) return PRIMARY_LESSONS_PER_DAY;
  const lessons = Math.min(Math.max(bells ?? defaultSecondaryBells(grade), 1), MAX_SECONDARY_BELLS);
  return { 1: lessons, 2: lessons, 3: lessons, 4: lessons, 5: lessons };
}

/** The lessons a day with which a secondary class starts: none that is filled may be hidden. */
export function secondaryBellsFor(grade: number, lessonsInUse: readonly number[]): number {
  return Math.min(Math.max(defaultSecondaryBells(grade), ...lessonsInUse), MAX_SECONDARY_BELLS);
}

function defaultSecondaryBells(grade: number): number {
  return gradeHasBranches(grade) ? 4 : 3;
}
