import { afterEach, describe, expect, test } from "vitest";
import { replaceClock } from "@/platform/clock";
import {
  daysBetween,
  formatDateFull,
  formatDateShort,
  formatDateWithTime,
  formatShamsiDate,
  getCurrentShamsiMonth,
  getDayOfWeek,
  getSchoolMonth,
  getTimeGreeting,
  getTodayString,
  gregorianToShamsiDayMonth,
  gregorianToShamsiDisplay,
  isWeekend,
  parseDateLocal,
  shamsiToGregorian,
  toDateString,
  toJalali,
} from "./dates";

afterEach(() => replaceClock());

function setClock(...local: [number, number, number, number, number]) {
  replaceClock(() => new Date(...local).getTime());
}

test.each(["2026-09-23", "2027-01-01", "2028-02-29", "2021-03-22", "2021-09-22"])(
  "%s survives the way into a date and back, also where a clock change swallows its midnight",
  (text) => {
    expect(toDateString(parseDateLocal(text))).toBe(text);
  },
);

test("days are counted by the calendar when one of them has 23 hours", () => {
  expect(daysBetween(parseDateLocal("2021-03-20"), parseDateLocal("2021-03-27"))).toBe(7);
  expect(daysBetween(parseDateLocal("2021-09-25"), parseDateLocal("2021-09-18"))).toBe(-7);
});

test("today is the local day just before and just after midnight", () => {
  setClock(2026, 8, 22, 23, 59);
  expect([getTodayString(), getCurrentShamsiMonth()]).toEqual(["2026-09-22", 6]);
  setClock(2026, 8, 23, 0, 0);
  expect([getTodayString(), getCurrentShamsiMonth()]).toEqual(["2026-09-23", 7]);
});

test.each([
  ["the last day of a leap year", "2025-03-20", [1403, 12, 30]],
  ["the first day after it", "2025-03-21", [1404, 1, 1]],
  ["the last day of a common year", "2026-03-20", [1404, 12, 29]],
  ["the first day of Mehr", "2026-09-23", [1405, 7, 1]],
])("%s in both calendars", (_, text, [jy = 0, jm = 0, jd = 0]) => {
  expect(toJalali(text)).toEqual({ jy, jm, jd });
  expect(shamsiToGregorian(jy, jm, jd)).toBe(text);
});

test.each([
  ["2026-09-19", 0, false],
  ["2026-09-20", 1, false],
  ["2026-09-23", 4, false],
  ["2026-09-24", 5, true],
  ["2026-09-25", 6, true],
])("%s is day %i of the week", (text, index, weekend) => {
  const date = parseDateLocal(text);
  expect([getDayOfWeek(date), isWeekend(date)]).toEqual([index, weekend]);
});

describe("texts for the screen", () => {
  test("a date text shows its own day", () => {
    expect(formatDateFull("2026-09-23")).toBe("چهارشنبه ۱ مهر ۱۴۰۵");
    expect(formatShamsiDate(new Date(2026, 8, 24, 23, 30))).toBe("پنج\u200cشنبه ۲ مهر ۱۴۰۵");
    expect(formatDateShort("2026-09-23")).toBe("۱ مهر");
    expect(gregorianToShamsiDisplay("2026-09-23")).toBe("۱ مهر ۱۴۰۵");
  });

  test("a timestamp shows its local day and hour", () => {
    const text = new Date(2026, 8, 23, 8, 5).toISOString();
    expect(formatDateWithTime(text)).toBe("۱ مهر — ۰۸:۰۵");
    expect(formatDateShort(new Date(2026, 8, 23, 0, 5).toISOString())).toBe("۱ مهر");
  });

  test("the short forms read the day at the head of the text, whatever the zone", () => {
    expect(gregorianToShamsiDayMonth("2026-09-23T23:30:00.000Z")).toBe("۱ مهر");
    expect(gregorianToShamsiDisplay("2026-09-23T10:00:00.000Z")).toBe("");
  });

  test.each([
    "",
    undefined,
    null,
    "کلاس 5",
    "2026",
    "2026-02-30",
    "2026-13-01",
    "0026-09-23",
    "9999-01-01",
    "2026-09-23Tعصر",
  ])("%s is no date", (text) => {
    expect([formatDateFull(text), formatDateShort(text), formatDateWithTime(text)]).toEqual(["—", "—", "—"]);
  });

  test.each(["", undefined, "2026-00-10", "2026-13-10", "9999-01-01", "abc"])(
    "%s gives no day and month",
    (text) => {
      expect([gregorianToShamsiDayMonth(text), gregorianToShamsiDisplay(text)]).toEqual(["", ""]);
    },
  );
});

test("the school months run from Mehr to Ordibehesht", () => {
  const months = [1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12];
  expect(months.map(getSchoolMonth)).toEqual([7, 8, null, null, null, null, 1, 2, 3, 4, 5, 6]);
});

test.each([
  [0, 0, "صبح بخیر"],
  [11, 59, "صبح بخیر"],
  [12, 0, "ظهر بخیر"],
  [16, 59, "ظهر بخیر"],
  [17, 0, "عصر بخیر"],
])("the greeting at %i:%i", (hour, minute, greeting) => {
  setClock(2026, 8, 23, hour, minute);
  expect(getTimeGreeting()).toBe(greeting);
});
