import { expect, test } from "vitest";
import { hasInvalidNationalCodeChecksum } from "./national-code";

test.each([
  ["1234567891", false],
  ["1234567890", true],
  ["۱۲۳۴۵۶۷۸۹۰", true],
  [" 1234567890 ", true],
  // The weighted sum leaves 0, then 2.
  ["0000000140", false],
  ["0000000141", true],
  ["0000000159", false],
  ["1111111111", true],
  ["123456789", false],
  ["12345678901", false],
  ["12345x7890", false],
  ["", false],
  [1234567890, false],
])("%j is suspicious: %s", (code, isSuspicious) => {
  expect(hasInvalidNationalCodeChecksum(code)).toBe(isSuspicious);
});
