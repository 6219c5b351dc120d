import { currentTime } from "@/platform/clock";
import type { Classroom } from "@/store/core/records";
import { jalaliOfDate, readMoment, toJalali } from "./dates";
import { toLatinDigits, toPersianDigits } from "./digits";

/**
 * An academic year is known by the Jalali year in which it starts. It counts as current from 1 Shahrivar, when
 * teachers prepare it; the school calendar itself, and with it a classroom's year read from its creation, turns on 1 Mehr.
 */
const SHAHRIVAR = 6;
const MEHR = 7;
/** Standard time of Iran: without daylight saving, whatever the zone of the device. */
const IRAN_OFFSET_MS = 12_600_000;

interface AcademicYearOption {
  value: string;
  label: string;
  yearStart: number;
}

/** Reads "۱۴۰۵-۱۴۰۶", "1405/1406", "1405-06" and "1405" as 1405. */
export function parseAcademicYearText(value: unknown): number | undefined {
  if (typeof value !== "string") return undefined;
  const parts = /^(1[345]\d\d)(?:[-/](1[345]\d\d|\d\d))?$/.exec(toLatinDigits(value).replace(/\s/g, ""));
  if (!parts) return undefined;
  const start = Number(parts[1]);
  const end = parts[2];
  if (end === undefined) return start;
  const next = end.length === 2 ? (start + 1) % 100 : start + 1;
  return Number(end) === next ? start : undefined;
}

/** ۱۴۰۵-۱۴۰۶ */
export function formatAcademicYear(yearStart: number): string {
  return toPersianDigits(`${yearStart}-${yearStart + 1}`);
}

export function isCanonicalAcademicYear(text: string): boolean {
  const yearStart = parseAcademicYearText(text);
  return yearStart !== undefined && formatAcademicYear(yearStart) === text;
}

export function currentAcademicYearStart(date: Date = currentTime()): number {
  const { jy, jm } = jalaliOfDate(date);
  return jm >= SHAHRIVAR ? jy : jy - 1;
}

export function getCurrentAcademicYear(): string {
  return formatAcademicYear(currentAcademicYearStart());
}

/** From next year back to three years ago, with `extra` in its place: a classroom keeps its own year in the list. */
export function academicYearOptions(extra?: number | null): AcademicYearOption[] {
  const current = currentAcademicYearStart();
  const years = new Set([1, 0, -1, -2, -3].map((offset) => current + offset));
  if (typeof extra === "number" && Number.isFinite(extra)) years.add(extra);
  return [...years]
    .sort((a, b) => b - a)
    .map((yearStart) => {
      const text = formatAcademicYear(yearStart);
      return { value: text, label: text, yearStart };
    });
}

export function yearStartOf(
  classroom: Partial<Pick<Classroom, "yearStart" | "academicYear" | "createdAt">> | null | undefined,
): number | undefined {
  if (!classroom) return undefined;
  const { yearStart, academicYear, createdAt } = classroom;
  if (typeof yearStart === "number" && Number.isFinite(yearStart)) return yearStart;
  return parseAcademicYearText(academicYear) ?? yearOfCreation(createdAt);
}

function yearOfCreation(createdAt: string | undefined): number | undefined {
  const created = readMoment(createdAt);
  if (!created) return undefined;
  const { jy, jm } = toJalali(new Date(created.getTime() + IRAN_OFFSET_MS).toISOString());
  return jm >= MEHR ? jy : jy - 1;
}
