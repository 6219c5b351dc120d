import { expect, test } from "vitest";
import { parseDateLocal } from "./dates";
import { getAnchorForParity, getCurrentWeekParity } from "./parity";

const ANCHOR = "2026-09-19";

test.each([
  ["the anchor itself", ANCHOR, "2026-09-19", "odd"],
  ["the Friday that ends its week", ANCHOR, "2026-09-25", "odd"],
  ["the Saturday after", ANCHOR, "2026-09-26", "even"],
  ["two weeks later", ANCHOR, "2026-10-03", "odd"],
  ["the Friday before the anchor", ANCHOR, "2026-09-18", "even"],
  ["two weeks before", ANCHOR, "2026-09-05", "odd"],
  ["across the start of daylight saving", "2021-03-13", "2021-03-27", "odd"],
  ["across its end", "2021-09-18", "2021-09-25", "even"],
  ["an anchor that is no Saturday: its own week", "2026-09-21", "2026-09-23", "even"],
  ["an anchor that is no Saturday: the next week", "2026-09-21", "2026-09-26", "odd"],
])("%s", (_, anchor, day, parity) => {
  expect(getCurrentWeekParity(anchor, parseDateLocal(day))).toBe(parity);
});

test("late on Friday is still the same week", () => {
  expect(getCurrentWeekParity(ANCHOR, new Date(2026, 8, 25, 23, 59))).toBe("odd");
});

test("a classroom without an anchor does not rotate", () => {
  expect([undefined, null, ""].map((anchor) => getCurrentWeekParity(anchor))).toEqual([
    undefined,
    undefined,
    undefined,
  ]);
});

test("the anchor of a parity gives the week that parity", () => {
  const wednesday = parseDateLocal("2026-09-23");
  expect(getAnchorForParity("odd", wednesday)).toBe("2026-09-19");
  expect(getAnchorForParity("even", wednesday)).toBe("2026-09-12");
  expect(getCurrentWeekParity("2026-09-12", wednesday)).toBe("even");
});
