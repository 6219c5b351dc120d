import type { Student } from "@/store/core/records";
import { gregorianToShamsiDisplay, parseDateLocal, toDateString } from "@/store/rules/dates";
import { daysSince } from "./day-gaps";

export const BIRTHDAY_HORIZON_DAYS = 7;

export interface UpcomingBirthday {
  studentId: string;
  firstName: string;
  lastName: string;
  daysUntil: number;
  isToday: boolean;
  /** Day and month, such as "۱۲ آبان". */
  displayDate: string;
}

/** Days until the next birthday, 0 on the day itself. Undefined where the birthdate isn't readable. */
export function daysUntilBirthday(birthdate: string | undefined, today: string): number | undefined {
  const [, monthAndDay] = /^\d{4}(-\d{2}-\d{2})$/.exec(birthdate ?? "") ?? [];
  if (!monthAndDay) return undefined;
  // In a year without 29 February its birthday is the day after the 28th.
  const birthdayIn = (year: number) => toDateString(parseDateLocal(`${year}${monthAndDay}`));
  const year = Number(today.slice(0, 4));
  const thisYear = birthdayIn(year);
  return daysSince(today, thisYear >= today ? thisYear : birthdayIn(year + 1));
}

/** The nearest first. */
export function computeUpcomingBirthdays(
  students: readonly Pick<Student, "id" | "firstName" | "lastName" | "isActive" | "birthdate">[],
  today: string,
  horizon: number,
): UpcomingBirthday[] {
  return students
    .flatMap(({ id, firstName, lastName, isActive, birthdate }) => {
      const daysUntil = daysUntilBirthday(birthdate, today);
      if (!isActive || daysUntil === undefined || daysUntil > horizon) return [];
      const displayDate = gregorianToShamsiDisplay(birthdate).split(" ").slice(0, 2).join(" ");
      return [{ studentId: id, firstName, lastName, daysUntil, isToday: daysUntil === 0, displayDate }];
    })
    .sort((a, b) => a.daysUntil - b.daysUntil);
}
