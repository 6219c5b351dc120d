import { getDayOfWeek, parseDateLocal } from "@/store/rules/dates";
import { groupBy } from "@/store/rules/group-by";
import { getCurrentWeekParity } from "@/store/rules/parity";
import { calendarService } from "@/store/rules/school-calendar";
import type { MonthRecords } from "./month-records";

/**
 * A day's lesson in a subject is recorded once, however many periods it takes. And who starts in the middle of the year
 * records on one day, perhaps a day off, all that she has taught before. Without a timetable each record counts.
 */
export function recordedPeriods(records: MonthRecords, lessons: MonthRecords["lessons"]): number {
  const days = groupBy(lessons, ({ date, subjectId }) => `${date} ${subjectId}`);
  let periods = 0;
  for (const rows of days.values()) {
    const [{ date, subjectId }] = rows;
    const held = periodsOn(records, date).filter((id) => id === subjectId).length;
    periods += held || (records.timetable.length ? 1 : rows.length);
  }
  return periods;
}

/** The subject of each period that the timetable holds on a day. */
export function periodsOn({ classroom, timetable }: MonthRecords, day: string): string[] {
  if (calendarService.isSchoolDayOff(day)) return [];
  const date = parseDateLocal(day);
  const parity = getCurrentWeekParity(classroom?.rotationAnchor, date);
  return timetable
    .filter(({ dayOfWeek }) => dayOfWeek === getDayOfWeek(date) + 1)
    .filter(({ weekParity }) => !parity || !weekParity || parity === weekParity)
    .map(({ subjectId }) => subjectId);
}
