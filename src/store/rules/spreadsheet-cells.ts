import { toLatinDigits } from "./digits";
import { readMobileNumber } from "./mobile-number";
import { hasInvalidNationalCodeChecksum } from "./national-code";

/** A spreadsheet takes the code for a number and drops its leading zeros. The check digit tells whether it was one. */
export function readNationalCode(cell: string | undefined): string | undefined {
  const code = cell && toLatinDigits(cell);
  if (!code || !/^\d{8,9}$/.test(code)) return code;
  const whole = code.padStart(10, "0");
  return hasInvalidNationalCodeChecksum(whole) ? code : whole;
}

/**
 * However it is written, a mobile number becomes what the application itself stores: with another one nothing in the
 * student's form could be saved. The guard against formulas stands before a "+".
 */
export function readPhone(cell: string | undefined): string | undefined {
  const phone = cell && toLatinDigits(cell).replace(/^'/, "").trim();
  return phone ? (readMobileNumber(phone) ?? phone) : undefined;
}
