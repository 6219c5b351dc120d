import { toGregorian, toJalaali } from "jalaali-js";
import { currentTime } from "@/platform/clock";
import { toPersianDigits } from "./digits";

/**
 * A date text is a local Gregorian day, YYYY-MM-DD, in every time zone. `new Date(text)` would read it as UTC
 * and show the day before to everyone west of Greenwich: go through `parseDateLocal`.
 */

interface JalaliDate {
  jy: number;
  jm: number;
  jd: number;
}

export const JALALI_MONTHS = [
  "فروردین",
  "اردیبهشت",
  "خرداد",
  "تیر",
  "مرداد",
  "شهریور",
  "مهر",
  "آبان",
  "آذر",
  "دی",
  "بهمن",
  "اسفند",
];
/** From Saturday on. */
export const WEEKDAYS = ["شنبه", "یکشنبه", "دوشنبه", "سه‌شنبه", "چهارشنبه", "پنج‌شنبه", "جمعه"];
/** The head of every month calendar. */
export const WEEKDAY_INITIALS = WEEKDAYS.map((name) => name.charAt(0));
const UNREADABLE = "—";
const NO_DAY: JalaliDate = { jy: 0, jm: 0, jd: 0 };

export function getTodayString(): string {
  return toDateString(currentTime());
}

export function toDateString(date: Date): string {
  return dateText(date.getFullYear(), date.getMonth() + 1, date.getDate());
}

export function parseDateLocal(text: string): Date {
  const [year = Number.NaN, month = Number.NaN, day = Number.NaN] = text.split("-").map(Number);
  return new Date(year, month - 1, day);
}

/** Counts calendar days, not milliseconds: a clock change between the two dates must not lose one. */
export function daysBetween(from: Date, to: Date): number {
  return (dayNumber(to) - dayNumber(from)) / 86_400_000;
}

export function addDays(date: Date, days: number): Date {
  return new Date(date.getFullYear(), date.getMonth(), date.getDate() + days);
}

/** Saturday 0 to Friday 6. */
export function getDayOfWeek(date: Date): number {
  return (date.getDay() + 1) % 7;
}

/** سه‌شنبه */
export function weekdayName(date: Date): string {
  return WEEKDAYS[getDayOfWeek(date)] ?? "";
}

export function isWeekend(date: Date): boolean {
  return getDayOfWeek(date) >= 5;
}

export function shamsiToGregorian(jy: number, jm: number, jd: number): string {
  const { gy, gm, gd } = toGregorian(jy, jm, jd);
  return dateText(gy, gm, gd);
}

/** The day written at the head of a date or timestamp text. Without one there are zeros, which lie in no month. */
export function toJalali(text: string | null | undefined): JalaliDate {
  return jalaliOf(text?.slice(0, 10) ?? "") ?? NO_DAY;
}

/** The local day of a date, for whoever holds no text. */
export function jalaliOfDate(date: Date): JalaliDate {
  return isKnownYear(date.getFullYear()) ? toJalaali(date) : NO_DAY;
}

/** 1405-07-01, in Latin digits. */
export function jalaliDateString({ jy, jm, jd }: JalaliDate): string {
  return dateText(jy, jm, jd);
}

/** چهارشنبه ۱ مهر ۱۴۰۵ */
export function formatDateFull(text: string | null | undefined): string {
  const moment = readMoment(text);
  return moment ? formatShamsiDate(moment) : UNREADABLE;
}

/** ۱ مهر */
export function formatDateShort(text: string | null | undefined): string {
  const moment = readMoment(text);
  return moment ? dayAndMonth(jalaliOfDate(moment)) : UNREADABLE;
}

/** ۱ مهر — ۰۸:۰۵ */
export function formatDateWithTime(text: string | null | undefined): string {
  const moment = readMoment(text);
  if (!moment) return UNREADABLE;
  const time = `${twoDigits(moment.getHours())}:${twoDigits(moment.getMinutes())}`;
  return `${dayAndMonth(jalaliOfDate(moment))} — ${toPersianDigits(time)}`;
}

/** Composed by hand: the browser's own long format puts the parts of a Persian date in the wrong order. */
export function formatShamsiDate(date: Date): string {
  const day = jalaliOfDate(date);
  return `${weekdayName(date)} ${dayAndMonth(day)} ${toPersianDigits(day.jy)}`;
}

export function gregorianToShamsiDayMonth(text: string | null | undefined): string {
  const day = jalaliOf((text ?? "").slice(0, 10));
  return day ? dayAndMonth(day) : "";
}

export function gregorianToShamsiDisplay(text: string | null | undefined): string {
  const day = jalaliOf(text ?? "");
  return day ? `${dayAndMonth(day)} ${toPersianDigits(day.jy)}` : "";
}

export function getCurrentShamsiMonth(): number {
  return jalaliOfDate(currentTime()).jm;
}

/** Mehr is the first month of the school year and Ordibehesht the eighth; the months of exams and summer have none. */
export function getSchoolMonth(jalaliMonth: number): number | null {
  if (jalaliMonth >= 7) return jalaliMonth - 6;
  return jalaliMonth <= 2 ? jalaliMonth + 6 : null;
}

export function getTimeGreeting(): string {
  const hour = currentTime().getHours();
  if (hour < 12) return "صبح بخیر";
  return hour < 17 ? "ظهر بخیر" : "عصر بخیر";
}

function dateText(year: number, month: number, day: number): string {
  return `${year}-${twoDigits(month)}-${twoDigits(day)}`;
}

function twoDigits(value: number): string {
  return String(value).padStart(2, "0");
}

function dayNumber(date: Date): number {
  return Date.UTC(date.getFullYear(), date.getMonth(), date.getDate());
}

function dayAndMonth({ jm, jd }: JalaliDate): string {
  return `${toPersianDigits(jd)} ${JALALI_MONTHS[jm - 1]}`;
}

function jalaliOf(text: string): JalaliDate | undefined {
  const [year, month, day] = text.split("-").map(Number);
  if (!year || !month || !day || !isKnownYear(year) || month > 12 || day > 31) return undefined;
  return toJalaali(year, month, day);
}

/** The converter throws on a year far away, such as one typed wrongly. */
function isKnownYear(year: number): boolean {
  return year >= 1000 && year <= 3000;
}

/** The moment that a date text (its local midnight) or a timestamp text names. */
export function readMoment(text: string | null | undefined): Date | undefined {
  if (!text) return undefined;
  if (/^\d{4}-\d\d-\d\d$/.test(text)) {
    const date = parseDateLocal(text);
    return toDateString(date) === text && isKnownYear(date.getFullYear()) ? date : undefined;
  }
  // Browsers also read "کلاس 5" as a date, so the form is tested first.
  if (!/^\d{4}-\d\d-\d\dT\d\d:\d\d/.test(text)) return undefined;
  const date = new Date(text);
  return isKnownYear(date.getFullYear()) ? date : undefined;
}
