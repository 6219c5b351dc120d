import { afterEach, beforeEach, describe, expect, onTestFinished, test, vi } from "vitest";
import { replaceClock } from "@/platform/clock";
import { browserStorage } from "@/platform/storage";
import { until } from "@/testing/until";
import { parseDateLocal, shamsiToGregorian } from "./dates";
import { createSchoolCalendar } from "./school-calendar";
import { BUILT_IN_CALENDAR } from "./school-occasions";

const CACHE_KEY = "dorvik:calendar-cache";

beforeEach(() => browserStorage.remove(CACHE_KEY));
afterEach(() => {
  replaceClock();
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
  browserStorage.remove(CACHE_KEY);
});

/** The Gregorian text of a Jalali day. */
function day(text: string): string {
  const [jy = 0, jm = 0, jd = 0] = text.split("-").map(Number);
  return shamsiToGregorian(jy, jm, jd);
}

function occasion(label: string, from: string, to = from, more: object = {}) {
  const rest = { aliases: [], kind: "solar", isHoliday: true, verified: true };
  return { id: label, label, from, to, ...rest, ...more };
}

function published(occasions: unknown[], more: object = {}) {
  return { formatVersion: 2, generatedAt: "1405-09-01", coveredYears: [1405], occasions, ...more };
}

function serve(file: unknown, status = 200) {
  const fetch = vi.fn(async () => new Response(JSON.stringify(file), { status }));
  vi.stubGlobal("fetch", fetch);
  return fetch;
}

describe("the built-in calendar", () => {
  const calendar = createSchoolCalendar("");

  test("has the official days of both years", () => {
    const { occasions } = BUILT_IN_CALENDAR;
    const count = (test: (row: (typeof occasions)[number]) => boolean) => occasions.filter(test).length;
    expect(new Set(occasions.map(({ id }) => id)).size).toBe(54);
    expect([count(({ from }) => from < "1406"), count(({ kind }) => kind === "lunar")]).toEqual([18, 24]);
    expect(count(({ isHoliday }) => isHoliday)).toBe(33);
    expect(occasions.filter(({ from, to }) => from > to)).toEqual([]);
  });

  test.each([
    ["a Thursday of any year", "1390-07-07", true],
    ["a weekday of an uncovered year", "1404-11-22", false],
    ["a weekday of the summer", "1405-04-06", false],
    ["22 Bahman, a Thursday or not", "1406-11-22", true],
    ["the first day of Nowruz", "1406-01-01", true],
    ["the last day of Nowruz", "1406-01-13", true],
    ["14 Farvardin, a lunar holiday", "1406-01-14", true],
    ["an ordinary Sunday", "1406-01-15", false],
  ])("%s", (_, jalali, isOff) => {
    expect(calendar.isSchoolDayOff(day(jalali))).toBe(isOff);
    expect(calendar.isSchoolDayOff(parseDateLocal(day(jalali)))).toBe(isOff);
  });

  test("names short occasions and leaves out seasons", () => {
    const labelsOf = (jalali: string) => calendar.getNotableOccasions(day(jalali)).map(({ label }) => label);
    expect(labelsOf("1406-01-01")).toEqual(["تعطیلات نوروز"]);
    expect(labelsOf("1405-11-22")).toEqual(["پیروزی انقلاب اسلامی", "دهه فجر"]);
    expect(calendar.getOccasions(day("1406-01-01")).map(({ label }) => label)).toContain("فصل بهار");
    expect([
      calendar.getHolidayLabel(day("1406-01-13")),
      calendar.getHolidayLabel(day("1406-01-15")),
    ]).toEqual(["روز طبیعت", null]);
  });

  test("the next school day lies behind weekends and holidays", () => {
    expect(calendar.getNextSchoolDay(day("1405-07-01"))).toBe(day("1405-07-04"));
    expect(calendar.getNextSchoolDay(day("1405-12-28"))).toBe(day("1406-01-15"));
    replaceClock(() => parseDateLocal(day("1405-07-04")).getTime());
    expect(calendar.getNextSchoolDay()).toBe(day("1405-07-05"));
  });

  test("only the listed years are covered", () => {
    const days = ["1404-12-29", "1405-01-01", "1406-12-29", "1407-01-01"].map(day);
    expect([...days, "", "نامعلوم"].map(calendar.isCovered)).toEqual([
      false,
      true,
      true,
      false,
      false,
      false,
    ]);
  });

  test("the school calendar's own year turns on 1 Mehr", () => {
    replaceClock(() => parseDateLocal(day("1405-06-31")).getTime());
    expect(calendar.parseAcademicYear()).toEqual([1404, 1405]);
    replaceClock(() => parseDateLocal(day("1405-07-01")).getTime());
    expect(calendar.parseAcademicYear()).toEqual([1405, 1406]);
    expect(
      ["۱۴۰۶-۱۴۰۷", "1406", "1406-", "الف-ب"].map((text) => calendar.parseAcademicYear(text)[0]),
    ).toEqual([1406, 1405, 1405, 1405]);
  });

  test.each([
    ["روز معلم", "۱۴۰۵-۱۴۰۶", "1406-02-12"],
    ["روز معلم", "۱۴۰۶-۱۴۰۷", null],
    ["روز دانش آموز", "۱۴۰۶-۱۴۰۷", "1406-08-13"],
    ["دهه\u200cی فجر", "۱۴۰۵-۱۴۰۶", "1405-11-12"],
    ["عيد  نوروز", "۱۴۰۵-۱۴۰۶", "1406-01-01"],
    ["نزدیک شب یلدا، آخرین شب پاییز", "۱۴۰۵-۱۴۰۶", "1405-09-30"],
    ["روز درختكاری", "۱۴۰۵-۱۴۰۶", "1405-12-15"],
    ["جشن تولد کلاس", "۱۴۰۵-۱۴۰۶", null],
    [" \u200c ", "۱۴۰۵-۱۴۰۶", null],
  ])("a lesson plan's «%s» in %s", (name, academicYear, jalali) => {
    const found = calendar.findDateForOccasion(name, academicYear);
    expect(found?.fromDate ?? null).toBe(jalali && day(jalali));
  });
});

describe("a published calendar", () => {
  const address = "https://calendar.example/occasions.json";
  const sunday = day("1405-07-05");

  test("is fetched once, behind the first question, and kept for the next start", async () => {
    const fetch = serve(published([occasion("باران", "1405-07-05")]));
    const calendar = createSchoolCalendar(address);
    calendar.parseAcademicYear();
    calendar.isSchoolDayOff(day("1405-07-02"));
    expect(fetch).not.toHaveBeenCalled();
    expect(calendar.isHoliday(sunday)).toBe(false);
    await until(() => expect(calendar.getHolidayLabel(sunday)).toBe("باران"));
    expect(fetch).toHaveBeenCalledOnce();
    expect(createSchoolCalendar("").getHolidayLabel(sunday)).toBe("باران");
  });

  test.each([
    ["an error status", published([occasion("باران", "1405-07-05")]), 500],
    ["an equal date", published([occasion("باران", "1405-07-05")], { generatedAt: "1405-05-30" }), 200],
    ["only broken occasions", published([occasion("", "1405-07-05"), occasion("باران", "5 مهر")]), 200],
    ["no covered year", published([occasion("باران", "1405-07-05")], { coveredYears: ["1405"] }), 200],
    ["something else", ["باران"], 200],
  ])("changes nothing with %s", async (_, file, status) => {
    const fetch = serve(file, status);
    const calendar = createSchoolCalendar(address);
    calendar.isHoliday(sunday);
    await until(() => expect(fetch.mock.settledResults[0]?.type).toBe("fulfilled"));
    await new Promise((resolve) => setTimeout(resolve, 20));
    expect(calendar.isHoliday(sunday)).toBe(false);
    expect(browserStorage.read(CACHE_KEY)).toBeNull();
  });

  test("is given up after five seconds", () => {
    vi.useFakeTimers();
    onTestFinished(() => void vi.useRealTimers());
    const abort = vi.spyOn(AbortController.prototype, "abort");
    const fetch = serve(published([]));
    createSchoolCalendar(address).isHoliday(sunday);
    expect(fetch).toHaveBeenCalledWith(address, { cache: "no-store", signal: expect.any(AbortSignal) });
    vi.advanceTimersByTime(4999);
    expect(abort).not.toHaveBeenCalled();
    vi.advanceTimersByTime(1);
    expect(abort).toHaveBeenCalledOnce();
  });
});

describe("the kept copy", () => {
  const sunday = day("1405-07-05");

  test("loses its broken occasions and the aliases that are no texts", () => {
    const good = occasion("باران", "1405-07-05", "1405-07-05", { aliases: [5, "", " ", "بارش"] });
    browserStorage.writeJson(
      CACHE_KEY,
      published([good, null, occasion("برف", "1405-7-5"), occasion("باد", "1405-07-06")]),
    );
    const calendar = createSchoolCalendar("");
    expect(calendar.findDateForOccasion("یک روز بارش", "1405-1406")?.occasion.label).toBe("باران");
    expect(calendar.findDateForOccasion("روز معلم", "1405-1406")).toBeNull();
    expect(calendar.getHolidayLabel(day("1405-07-06"))).toBe("باد");
  });

  test("a day that does not exist is not turned into another", () => {
    browserStorage.writeJson(CACHE_KEY, published([occasion("باران", "1405-13-01")]));
    expect(createSchoolCalendar("").findDateForOccasion("باران", "1405-1406")).toBeNull();
  });

  test("a span over the end of a month is never short", () => {
    browserStorage.writeJson(CACHE_KEY, published([occasion("باران", "1405-07-29", "1405-08-02")]));
    const calendar = createSchoolCalendar("");
    expect(calendar.isHoliday(day("1405-08-01"))).toBe(true);
    expect(calendar.getNotableOccasions(day("1405-08-01"))).toEqual([]);
  });

  test("damaged or old, it is left aside", () => {
    browserStorage.write(CACHE_KEY, "{");
    expect(createSchoolCalendar("").isHoliday(day("1406-01-01"))).toBe(true);
    browserStorage.writeJson(CACHE_KEY, published([], { generatedAt: "1405-05-30" }));
    expect(createSchoolCalendar("").isHoliday(day("1406-01-01"))).toBe(true);
    browserStorage.writeJson(CACHE_KEY, published([]));
    expect(createSchoolCalendar("").isHoliday(sunday)).toBe(false);
    expect(createSchoolCalendar("").isHoliday(day("1406-01-01"))).toBe(false);
  });
});
