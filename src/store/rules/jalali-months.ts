import { jalaaliMonthLength } from "jalaali-js";
import { gregorianToShamsiDayMonth, JALALI_MONTHS, shamsiToGregorian, toJalali } from "./dates";
import { toPersianDigits } from "./digits";

/** Year and two-digit month: "1405-07" is Mehr 1405. */
export type JalaliMonthKey = string;

/** Up to this day of a month a monthly report is about the month before. */
export const PREVIOUS_MONTH_UNTIL_DAY = 5;

const LAST_WEEK = 4;

export function monthOf(date: string): JalaliMonthKey {
  const { jy, jm } = toJalali(date);
  return keyOf(jy, jm);
}

/** Empty for a key without a real month. */
export function monthName(key: JalaliMonthKey): string {
  return JALALI_MONTHS[readMonth(key).jm - 1] ?? "";
}

/** مهر ۱۴۰۵ */
export function monthTitle(key: JalaliMonthKey): string {
  return `${monthName(key)} ${toPersianDigits(readMonth(key).jy)}`;
}

/** ۱ مهر */
export function dayTitle(date: string): string {
  return gregorianToShamsiDayMonth(date);
}

export function shiftMonth(key: JalaliMonthKey, months: number): JalaliMonthKey {
  const { jy, jm } = readMonth(key);
  const count = 12 * jy + jm - 1 + months;
  return keyOf(Math.floor(count / 12), (count % 12) + 1);
}

export function monthRange(key: JalaliMonthKey): { start: string; end: string } {
  const { jy, jm } = readMonth(key);
  return { start: shamsiToGregorian(jy, jm, 1), end: shamsiToGregorian(jy, jm, lengthOf(key)) };
}

/** Every day of the month, up to and including `last` when it is given. */
export function monthDates(key: JalaliMonthKey, last?: string): string[] {
  const { jy, jm } = readMonth(key);
  const dates = Array.from({ length: lengthOf(key) }, (_, index) => shamsiToGregorian(jy, jm, index + 1));
  return last ? dates.filter((date) => date <= last) : dates;
}

/** Weeks of a report count from the first of the month, 0 to 4; the last takes what is left. */
export function weekOfMonth(date: string): number {
  return Math.min(LAST_WEEK, Math.floor((toJalali(date).jd - 1) / 7));
}

/** ۸ تا ۱۴ */
export function weekRangeLabel(key: JalaliMonthKey, week: number): string {
  const first = 7 * week + 1;
  const last = week === LAST_WEEK ? lengthOf(key) : first + 6;
  return toPersianDigits(`${first} تا ${last}`);
}

export function defaultReportMonth(date: string): JalaliMonthKey {
  const month = monthOf(date);
  return toJalali(date).jd <= PREVIOUS_MONTH_UNTIL_DAY ? shiftMonth(month, -1) : month;
}

function keyOf(jy: number, jm: number): JalaliMonthKey {
  return `${jy}-${String(jm).padStart(2, "0")}`;
}

/** Its year and its number in the year. */
export function readMonth(key: JalaliMonthKey): { jy: number; jm: number } {
  const [jy = 0, jm = 0] = key.split("-").map(Number);
  return { jy, jm };
}

function lengthOf(key: JalaliMonthKey): number {
  const { jy, jm } = readMonth(key);
  return jalaaliMonthLength(jy, jm);
}
