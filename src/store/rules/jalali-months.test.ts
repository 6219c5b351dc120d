import { expect, test } from "vitest";
import { shamsiToGregorian } from "./dates";
import {
  dayTitle,
  defaultReportMonth,
  monthDates,
  monthName,
  monthOf,
  monthRange,
  monthTitle,
  shiftMonth,
  weekOfMonth,
  weekRangeLabel,
} from "./jalali-months";

test("a month has its key, its title and its days", () => {
  expect(monthOf("2026-09-23")).toBe("1405-07");
  expect(monthTitle("1405-07")).toBe("مهر ۱۴۰۵");
  expect(dayTitle("2026-09-23")).toBe("۱ مهر");
  expect(monthRange("1405-07")).toEqual({ start: "2026-09-23", end: "2026-10-22" });
});

test.each(["1405-13", "1405-00", "1405", "", "آبان"])("%s names no month", (key) => {
  expect(monthName(key)).toBe("");
});

test.each([
  ["1405-01", -1, "1404-12"],
  ["1405-12", 1, "1406-01"],
  ["1405-07", -19, "1403-12"],
  ["1405-07", 0, "1405-07"],
])("%s moved by %i", (key, months, moved) => {
  expect(shiftMonth(key, months)).toBe(moved);
});

test("Esfand has 30 days in a leap year and 29 in a common one", () => {
  expect(monthDates("1403-12")).toHaveLength(30);
  expect(monthDates("1405-12").at(-1)).toBe(shamsiToGregorian(1405, 12, 29));
  expect(weekRangeLabel("1405-12", 4)).toBe("۲۹ تا ۲۹");
});

test("a list of days ends with the given last one", () => {
  expect(monthDates("1405-07", "2026-09-25")).toEqual(["2026-09-23", "2026-09-24", "2026-09-25"]);
  expect(monthDates("1405-07", "2026-09-22")).toEqual([]);
  expect(monthDates("1405-07", "2027-01-01")).toHaveLength(30);
});

test("the fifth week takes the days that are left", () => {
  const weeks = [1, 7, 8, 28, 29, 31].map((jd) => weekOfMonth(shamsiToGregorian(1405, 2, jd)));
  expect(weeks).toEqual([0, 0, 1, 3, 4, 4]);
  expect([1, 4].map((week) => weekRangeLabel("1405-07", week))).toEqual(["۸ تا ۱۴", "۲۹ تا ۳۰"]);
});

test("a monthly report opens on the month before until the fifth", () => {
  const opensOn = (jm: number, jd: number) => defaultReportMonth(shamsiToGregorian(1405, jm, jd));
  expect([opensOn(7, 5), opensOn(7, 6), opensOn(1, 3)]).toEqual(["1405-06", "1405-07", "1404-12"]);
});
