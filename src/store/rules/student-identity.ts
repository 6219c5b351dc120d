import { isValidJalaaliDate, toJalaali } from "jalaali-js";
import type { Student } from "@/store/core/records";
import { shamsiToGregorian } from "./dates";
import { toLatinDigits } from "./digits";

type PersonRow = Pick<Student, "id"> & Partial<Pick<Student, "personId">>;

/** What joins the rows of one person across school years. */
export function personIdOf(student: PersonRow): string;
export function personIdOf(student: PersonRow | null | undefined): string | undefined;
export function personIdOf(student: PersonRow | null | undefined): string | undefined {
  return student?.personId || student?.id;
}

/** Teachers and import files often repeat the national code as the student number, with or without its leading zeros. */
export function isNationalCodeCopy(
  studentNumber: number | string | null | undefined,
  nationalCode: string | null | undefined,
): boolean {
  const number = toLatinDigits(String(studentNumber ?? "")).trim();
  if (!number) return false;
  if (typeof studentNumber === "string" && /^\d{10}$/.test(number)) return true;
  const code = toLatinDigits(nationalCode ?? "").trim();
  if (!code) return false;
  return number === code || (isDigits(number) && isDigits(code) && BigInt(number) === BigInt(code));
}

function isDigits(text: string): boolean {
  return /^\d+$/.test(text);
}

/** A typed or imported birthdate, Jalali or Gregorian, as a Gregorian date text. */
export function parseBirthdateCell(text: string): string | undefined {
  const parts = readDateParts(text);
  if (!parts) return undefined;
  const [year, month, day] = parts;
  if (year >= 1900 && year <= 2100) {
    return isGregorianDate(year, month, day) ? `${year}-${pad(month)}-${pad(day)}` : undefined;
  }
  return isJalaliBirthdate(parts) ? shamsiToGregorian(year, month, day) : undefined;
}

/** The birthdate as a spreadsheet shows it: Jalali, in Latin digits. What is no Gregorian date text stays as it is. */
export function shamsiBirthdateCell<T extends string | null | undefined>(birthdate: T): T | string {
  if (!birthdate || !/^\d{4}-\d{2}-\d{2}$/.test(birthdate)) return birthdate;
  const [year = 0, month = 0, day = 0] = birthdate.split("-").map(Number);
  if (year < 1900 || year > 2100 || !isGregorianDate(year, month, day)) return birthdate;
  const { jy, jm, jd } = toJalaali(year, month, day);
  return `${jy}/${pad(jm)}/${pad(jd)}`;
}

/** Early versions stored the Jalali date as it was typed. A text that also exists in the Gregorian calendar is taken for Gregorian. */
export function isRawShamsiBirthdate(birthdate: string): boolean {
  const parts = readDateParts(birthdate);
  if (!parts) return false;
  const isDateText = /^\d{4}-\d{2}-\d{2}$/.test(toLatinDigits(birthdate).trim());
  return !(isDateText && isGregorianDate(...parts)) && isJalaliBirthdate(parts);
}

type DateParts = [year: number, month: number, day: number];

function readDateParts(text: string): DateParts | undefined {
  const match = /^(\d{4})[/-](\d{1,2})[/-](\d{1,2})$/.exec(toLatinDigits(text).trim());
  return match ? [Number(match[1]), Number(match[2]), Number(match[3])] : undefined;
}

function isGregorianDate(year: number, month: number, day: number): boolean {
  const date = new Date(year, month - 1, day);
  return date.getMonth() === month - 1 && date.getDate() === day;
}

function isJalaliBirthdate([year, month, day]: DateParts): boolean {
  return year >= 1300 && year <= 1499 && isValidJalaaliDate(year, month, day);
}

function pad(number: number): string {
  return String(number).padStart(2, "0");
}
