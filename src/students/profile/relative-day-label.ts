import { daysSince, localDayOf } from "@/roster/day-gaps";
import { gregorianToShamsiDayMonth } from "@/store/rules/dates";
import { toPersianDigits } from "@/store/rules/digits";

/** How long ago a day or a moment was. A day that is still to come is called today. */
export function relativeDayLabel(date: string, today: string): string {
  const day = localDayOf(date);
  const days = daysSince(day, today);
  if (days <= 0) return "امروز";
  if (days === 1) return "دیروز";
  return days < 7 ? `${toPersianDigits(days)} روز پیش` : gregorianToShamsiDayMonth(day);
}
