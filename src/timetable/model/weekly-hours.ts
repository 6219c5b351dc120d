import type { Branch, WeekParity } from "@/store/core/records";
import { toPersianDigits } from "@/store/rules/digits";
import { gradeHasBranches, isSecondaryGrade } from "@/store/rules/grades";
import { secondaryCurriculumOf } from "@/store/rules/secondary-curriculum";

export const WEEK_LABEL: Readonly<Record<WeekParity, string>> = { odd: "هفته‌ی فرد", even: "هفته‌ی زوج" };

/** The most lessons that a day of a secondary class can have. */
export const MAX_SECONDARY_BELLS = 5;

/** Saturday is day 1, Wednesday day 5. */
export type LessonsPerDay = Readonly<Record<number, number>>;

const PRIMARY_LESSONS_PER_DAY: LessonsPerDay = { 1: 5, 2: 5, 3: 5, 4: 5, 5: 4 };

/**
 * The official number of lessons a week, possibly a half where odd and even weeks differ; 0 means that there is none.
 * The primary grades have no official numbers yet.
 */
export function getRequiredSessions(
  grade: number | undefined,
  subjectName: string,
  _weekParity?: WeekParity | null,
  branch?: Branch,
): number {
  if (grade === undefined) return 0;
  return secondaryCurriculumOf(grade, branch).find(([name]) => name === subjectName)?.[1] ?? 0;
}

/** Whether odd and even weeks officially differ in this subject. None does until the primary grades have their numbers. */
export function isParitySubject(_grade: number | undefined, _subjectName: string): boolean {
  return false;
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
