import { daysBetween, getTodayString, parseDateLocal, readMoment, toDateString } from "@/store/rules/dates";
import { toPersianDigits } from "@/store/rules/digits";

/** Whole days between two local days; below zero when `from` is the later one. */
export function daysSince(from: string, to: string = getTodayString()): number {
  return daysBetween(parseDateLocal(from), parseDateLocal(to));
}

/** How long ago a student was last assessed. Within a week there is nothing to say. */
export function formatGapLabel(days: number | null): string | undefined {
  if (days === null) return "هنوز ارزیابی نشده";
  if (days < 7) return undefined;
  const weeks = Math.floor(days / 7);
  return weeks < 5 ? `${toPersianDigits(weeks)} هفته` : `${toPersianDigits(Math.floor(days / 30))} ماه`;
}

/** The local day of a stored moment: a note written after midnight belongs to the new day, whatever UTC says. Without a moment it is "", which lies before every day. */
export function localDayOf(moment: string | null | undefined): string {
  const date = readMoment(moment);
  return date ? toDateString(date) : (moment?.slice(0, 10) ?? "");
}
