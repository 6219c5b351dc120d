import { toLatinDigits } from "./digits";
import { hasInvalidNationalCodeChecksum } from "./national-code";

/** A spreadsheet takes the code for a number and drops its leading zeros. The check digit tells whether it was one. */
export function readNationalCode(cell: string | undefined): string | undefined {
  const code = cell && toLatinDigits(cell);
  if (!code || !/^\d{8,9}$/.test(code)) return code;
  const whole = code.padStart(10, "0");
  return hasInvalidNationalCodeChecksum(whole) ? code : whole;
}

/** The guard against formulas stands before a "+", and a mobile number loses its zero as a code does. */
export function readPhone(cell: string | undefined): string | undefined {
  const phone = cell && toLatinDigits(cell).replace(/^'/, "").trim();
  return phone && /^9\d{9}$/.test(phone) ? `0${phone}` : phone || undefined;
}
