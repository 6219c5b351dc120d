import type { WeeklySchedule, WeekParity } from "@/store/core/records";
import { addDays, getDayOfWeek, parseDateLocal, toDateString, weekdayName } from "@/store/rules/dates";

export interface SchoolDaysInput {
  /** The classroom's timetable. */
  schedule: readonly Pick<WeeklySchedule, "subjectId" | "dayOfWeek" | "weekParity">[];
  today: string;
  isDayOff: (date: string) => boolean;
  /** Undefined where the weeks of a classroom don't alternate. */
  weekParityForDate: (date: Date) => WeekParity | undefined;
  maxLookaheadDays?: number;
}

interface NextSchoolDaySubjects {
  date: string;
  subjectIds: string[];
  isTomorrow: boolean;
}

/** The next school day on which the subject is taught. */
export function getPreferredDueDate({
  subjectId,
  ...input
}: SchoolDaysInput & { subjectId: string }): string | undefined {
  return schoolDaysAfter(input).find((date) => subjectsOn(date, input).includes(subjectId));
}

export function getNextSchoolDaySubjects(input: SchoolDaysInput): NextSchoolDaySubjects | null {
  const [date] = schoolDaysAfter(input);
  if (!date) return null;
  return { date, subjectIds: subjectsOn(date, input), isTomorrow: isDayAfter(date, input.today) };
}

/** What the next school day is called: "فردا", the name of its weekday or, when none is near, "روز کاری بعد". */
export function summaryDayLabel(date: string | undefined, today: string): string {
  if (!date) return "روز کاری بعد";
  return isDayAfter(date, today) ? "فردا" : weekdayLabel(date);
}

export function weekdayLabel(date: string): string {
  return weekdayName(parseDateLocal(date));
}

function schoolDaysAfter({ today, isDayOff, maxLookaheadDays = 30 }: SchoolDaysInput): string[] {
  const start = parseDateLocal(today);
  return Array.from({ length: maxLookaheadDays }, (_, index) =>
    toDateString(addDays(start, index + 1)),
  ).filter((date) => !isDayOff(date));
}

function subjectsOn(date: string, { schedule, weekParityForDate }: SchoolDaysInput): string[] {
  const day = parseDateLocal(date);
  const parity = weekParityForDate(day);
  const lessons = schedule.filter(
    ({ dayOfWeek, weekParity }) =>
      dayOfWeek === getDayOfWeek(day) + 1 && (!parity || !weekParity || weekParity === parity),
  );
  return [...new Set(lessons.map((lesson) => lesson.subjectId))];
}

function isDayAfter(date: string, today: string): boolean {
  return date === toDateString(addDays(parseDateLocal(today), 1));
}
