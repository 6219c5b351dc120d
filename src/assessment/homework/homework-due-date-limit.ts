import { toDateString, toJalali } from "@/store/rules/dates";
import { monthDates, monthOf, shiftMonth } from "@/store/rules/jalali-months";
import { calendarService } from "@/store/rules/school-calendar";

const MONTHS_AHEAD = 3;

/** The same day three Jalali months later, or the last of a shorter month; on a day off the school day after it. */
export function homeworkDueDateLimit(date: Date): string {
  const day = toDateString(date);
  const dates = monthDates(shiftMonth(monthOf(day), MONTHS_AHEAD));
  const limit = dates[toJalali(day).jd - 1] ?? dates.at(-1) ?? day;
  return calendarService.isSchoolDayOff(limit) ? calendarService.getNextSchoolDay(limit) : limit;
}
