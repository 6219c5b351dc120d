import { afterEach, expect, test } from "vitest";
import { replaceClock } from "@/platform/clock";
import {
  academicYearOptions,
  currentAcademicYearStart,
  getCurrentAcademicYear,
  isCanonicalAcademicYear,
  parseAcademicYearText,
  yearStartOf,
} from "./academic-years";
import { parseDateLocal, shamsiToGregorian } from "./dates";

afterEach(() => replaceClock());

function day(jy: number, jm: number, jd: number): Date {
  return parseDateLocal(shamsiToGregorian(jy, jm, jd));
}

test.each<[unknown, number | undefined]>([
  ["۱۴۰۵-۱۴۰۶", 1405],
  [" ۱۴۰۵ - ۱۴۰۶ ", 1405],
  ["١٤٠٥/١٤٠٦", 1405],
  ["1405/1406", 1405],
  ["1405-06", 1405],
  ["1499-00", 1499],
  ["1405", 1405],
  ["1405-1407", undefined],
  ["1405-07", undefined],
  ["1405-1404", undefined],
  ["1299", undefined],
  ["1600", undefined],
  ["1405-", undefined],
  ["سال 1405", undefined],
  ["", undefined],
  [1405, undefined],
  [undefined, undefined],
])("%s starts in %s", (text, yearStart) => {
  expect(parseAcademicYearText(text)).toBe(yearStart);
});

test("forms take only the one spelling that is stored", () => {
  const texts = ["۱۴۰۵-۱۴۰۶", "1405-1406", "۱۴۰۵/۱۴۰۶", " ۱۴۰۵-۱۴۰۶", "۱۴۰۵", "١٤٠٥-١٤٠٦"];
  expect(texts.map(isCanonicalAcademicYear)).toEqual([true, false, false, false, false, false]);
});

test("the current year turns on 1 Shahrivar", () => {
  expect(currentAcademicYearStart(day(1405, 5, 31))).toBe(1404);
  expect(currentAcademicYearStart(day(1405, 6, 1))).toBe(1405);
  expect(currentAcademicYearStart(day(1406, 1, 1))).toBe(1405);
  replaceClock(() => day(1405, 6, 1).getTime());
  expect(getCurrentAcademicYear()).toBe("۱۴۰۵-۱۴۰۶");
});

test("the choices hold a classroom's own old year once, in its place", () => {
  replaceClock(() => day(1405, 7, 1).getTime());
  const yearsWith = (extra?: number) => academicYearOptions(extra).map(({ yearStart }) => yearStart);
  expect(yearsWith()).toEqual([1406, 1405, 1404, 1403, 1402]);
  expect(yearsWith(1398)).toEqual([1406, 1405, 1404, 1403, 1402, 1398]);
  expect(yearsWith(1404)).toEqual(yearsWith());
  expect(yearsWith(Number.NaN)).toEqual(yearsWith());
});

test.each([
  ["its own number first", { yearStart: 1404, academicYear: "۱۴۰۵-۱۴۰۶" }, 1404],
  ["then its text", { academicYear: "۱۴۰۵-۱۴۰۶", createdAt: "2020-01-01T00:00:00.000Z" }, 1405],
  [
    "then its creation: 00:30 in Iran on 1 Mehr",
    { academicYear: "", createdAt: "2026-09-22T21:00:00.000Z" },
    1405,
  ],
  ["23:30 in Iran on 31 Shahrivar", { academicYear: "نامعلوم", createdAt: "2026-09-22T20:00:00.000Z" }, 1404],
  ["nothing readable", { academicYear: "", createdAt: "دیروز" }, undefined],
  ["no classroom", undefined, undefined],
])("the year of a classroom: %s", (_, classroom, yearStart) => {
  expect(yearStartOf(classroom)).toBe(yearStart);
});
