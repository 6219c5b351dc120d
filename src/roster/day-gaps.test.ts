import { expect, test } from "vitest";
import { daysSince, formatGapLabel, localDayOf } from "./day-gaps";

test.each([
  [null, "هنوز ارزیابی نشده"],
  [6, undefined],
  [7, "۱ هفته"],
  [34, "۴ هفته"],
  [35, "۱ ماه"],
  [60, "۲ ماه"],
  [-3, undefined],
])("%s days: %s", (days, label) => {
  expect(formatGapLabel(days)).toBe(label);
});

test("days are counted both ways", () => {
  expect([daysSince("2026-10-01", "2026-10-31"), daysSince("2026-10-31", "2026-10-01")]).toEqual([30, -30]);
});

test("a note of half past midnight belongs to the new day", () => {
  expect(localDayOf("2026-11-09T21:00:00.000Z")).toBe("2026-11-10");
  expect(localDayOf("2026-11-09 21:00")).toBe("2026-11-09");
});
