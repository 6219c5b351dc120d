import { expect, test } from "vitest";
import { toPersianDigits, toPersianText } from "./digits";

test.each([
  ["صفحه‌ی 12، 3×4=12", "صفحه‌ی ۱۲، ۳×۴=۱۲"],
  ["مولکول H2O(2)، 5 بار", "مولکول H2O(2)، ۵ بار"],
  [
    "فیلم 1: https://example.ir/v/x8k2j1?t=30، دقیقه‌ی 2",
    "فیلم ۱: https://example.ir/v/x8k2j1?t=30، دقیقه‌ی ۲",
  ],
])("the digits of %s", (written, shown) => {
  expect(toPersianText(written)).toBe(shown);
});

test("a text that another device has left empty breaks no page", () => {
  expect([toPersianText(null), toPersianDigits(undefined)]).toEqual(["", ""]);
});
