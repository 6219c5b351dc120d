import { currentTime } from "@/platform/clock";
import type { WeekParity } from "@/store/core/records";
import { addDays, daysBetween, getDayOfWeek, parseDateLocal, toDateString } from "./dates";

/** Odd and even weeks alternate from the anchor, the Saturday that opens an odd week. Without an anchor a timetable does not rotate. */
export function getCurrentWeekParity(
  anchor: string | null | undefined,
  date: Date = currentTime(),
): WeekParity | undefined {
  if (!anchor) return undefined;
  const weeks = Math.floor(daysBetween(parseDateLocal(anchor), weekStartOf(date)) / 7);
  return weeks % 2 === 0 ? "odd" : "even";
}

/** The anchor that makes the date's week odd or even. */
export function getAnchorForParity(parity: WeekParity, date: Date = currentTime()): string {
  const saturday = weekStartOf(date);
  return toDateString(parity === "odd" ? saturday : addDays(saturday, -7));
}

/** The Saturday of the date's week. */
export function weekStartOf(date: Date): Date {
  return addDays(date, -getDayOfWeek(date));
}
