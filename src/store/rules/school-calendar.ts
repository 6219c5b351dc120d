import { isValidJalaaliDate } from "jalaali-js";
import { currentTime } from "@/platform/clock";
import { browserStorage } from "@/platform/storage";
import {
  addDays,
  isWeekend,
  jalaliOfDate,
  parseDateLocal,
  shamsiToGregorian,
  toDateString,
  toJalali,
} from "./dates";
import { toLatinDigits } from "./digits";
import { toPersianLetters } from "./persian-letters";
import { type CalendarOccasion, readCalendarFile, type SchoolCalendarFile } from "./school-calendar-file";
import { BUILT_IN_CALENDAR } from "./school-occasions";

const CACHE_KEY = "dorvik:calendar-cache";
const REFRESH_TIMEOUT_MS = 5000;
/** Longer occasions, such as a season, are not worth a mention on each of their days. */
const NOTABLE_SPAN = 20;
const MAX_DAYS_OFF = 30;

interface OccasionDate {
  occasion: CalendarOccasion;
  fromDate: string;
  toDate: string;
}

interface Entry {
  occasion: CalendarOccasion;
  /** Jalali days as year × 10000 + month × 100 + day. */
  from: number;
  to: number;
  /** The label and the aliases in comparable form, made when first looked for. */
  names?: string[];
}

/**
 * The official occasions and days off. Every answer comes from memory, for screens ask while they draw; a calendar
 * published at `address` is fetched behind the first question and counts from the moment it is there.
 */
export function createSchoolCalendar(address: string) {
  let file = newerOf(BUILT_IN_CALENDAR, readCalendarFile(browserStorage.readJson(CACHE_KEY)));
  let entries = indexOf(file);
  let isRefreshed = !address;

  function calendar() {
    if (!isRefreshed) {
      isRefreshed = true;
      // Nobody waits for it: a failure leaves the calendar as it is, and the next page load tries again.
      refresh().catch(() => undefined);
    }
    return { file, entries };
  }

  async function refresh() {
    // Not `AbortSignal.timeout`, which older browsers don't have.
    const abort = new AbortController();
    setTimeout(() => abort.abort(), REFRESH_TIMEOUT_MS);
    const response = await fetch(address, { cache: "no-store", signal: abort.signal });
    if (!response.ok) return;
    const newer = newerOf(file, readCalendarFile(await response.json()));
    if (newer === file) return;
    file = newer;
    entries = indexOf(newer);
    browserStorage.writeJson(CACHE_KEY, newer);
  }

  function entriesOn(date: string): Entry[] {
    const { jy, jm, jd } = toJalali(date);
    const day = jy * 10_000 + jm * 100 + jd;
    return calendar().entries.filter(({ from, to }) => from <= day && day <= to);
  }

  function getHolidayLabel(date: string): string | null {
    return entriesOn(date).find(({ occasion }) => occasion.isHoliday)?.occasion.label ?? null;
  }

  function isHoliday(date: string): boolean {
    return getHolidayLabel(date) !== null;
  }

  function isSchoolDayOff(day: string | Date): boolean {
    const date = typeof day === "string" ? parseDateLocal(day) : day;
    return isWeekend(date) || isHoliday(toDateString(date));
  }

  return {
    isHoliday,
    getHolidayLabel,
    isSchoolDayOff,

    isCovered(date: string): boolean {
      return calendar().file.coveredYears.includes(toJalali(date).jy);
    },

    getOccasions(date: string): CalendarOccasion[] {
      return entriesOn(date).map(({ occasion }) => occasion);
    },

    getNotableOccasions(date: string): CalendarOccasion[] {
      return entriesOn(date)
        .filter(({ from, to }) => to - from < NOTABLE_SPAN)
        .map(({ occasion }) => occasion);
    },

    /** The first school day after the given day or today. */
    getNextSchoolDay(day?: string): string {
      let next = addDays(day ? parseDateLocal(day) : currentTime(), 1);
      for (let skipped = 0; skipped < MAX_DAYS_OFF && isSchoolDayOff(next); skipped++)
        next = addDays(next, 1);
      return toDateString(next);
    },

    /** When an occasion that a lesson plan names falls in an academic year. */
    findDateForOccasion(name: string, academicYear?: string | null): OccasionDate | null {
      const wanted = comparable(name);
      if (!wanted) return null;
      const [start, end] = parseAcademicYear(academicYear);
      const candidates = calendar().entries.filter((entry) => isInSchoolYear(entry, start, end));
      const found =
        candidates.find((entry) => namesOf(entry).includes(wanted)) ??
        candidates.find((entry) => namesOf(entry).some((part) => wanted.includes(part)));
      if (!found) return null;
      return { occasion: found.occasion, fromDate: gregorian(found.from), toDate: gregorian(found.to) };
    },

    parseAcademicYear,
  };
}

export const calendarService = createSchoolCalendar(import.meta.env.NEXT_PUBLIC_CALENDAR_URL ?? "");

/** Start and end year. Without a readable text the present one, which here turns on 1 Mehr. */
function parseAcademicYear(text?: string | null): [number, number] {
  const years = /^\s*(\d+)\s*-\s*(\d+)\s*$/.exec(toLatinDigits(text ?? ""));
  if (years) return [Number(years[1]), Number(years[2])];
  const { jy, jm } = jalaliOfDate(currentTime());
  return jm >= 7 ? [jy, jy + 1] : [jy - 1, jy];
}

function newerOf(current: SchoolCalendarFile, other: SchoolCalendarFile | undefined): SchoolCalendarFile {
  return other && other.generatedAt > current.generatedAt ? other : current;
}

function indexOf(file: SchoolCalendarFile): Entry[] {
  return file.occasions.map((occasion) => ({
    occasion,
    from: Number(occasion.from.replaceAll("-", "")),
    to: Number(occasion.to.replaceAll("-", "")),
  }));
}

function isInSchoolYear({ from, to }: Entry, start: number, end: number): boolean {
  const [year, month] = partsOf(from);
  const isInside = (year === start && month >= 7) || (year === end && month <= 6);
  // The converter would turn month 13 of a published file into some other day.
  return isInside && isValidJalaaliDate(...partsOf(from)) && isValidJalaaliDate(...partsOf(to));
}

function partsOf(day: number): [year: number, month: number, day: number] {
  return [Math.floor(day / 10_000), Math.floor(day / 100) % 100, day % 100];
}

function gregorian(day: number): string {
  return shamsiToGregorian(...partsOf(day));
}

function namesOf(entry: Entry): string[] {
  // An alias without a letter would be found in every sentence.
  entry.names ??= [entry.occasion.label, ...entry.occasion.aliases].map(comparable).filter(Boolean);
  return entry.names;
}

/** One spelling for what Arabic and Persian keyboards, and writers with and without joiners, write differently. */
function comparable(name: string): string {
  return toPersianLetters(name)
    .replaceAll("\u200c", " ")
    .replaceAll("\u0629", "\u0647")
    .replace(/\s+/g, " ")
    .trim();
}
