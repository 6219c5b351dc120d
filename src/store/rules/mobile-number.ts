import { toLatinDigits } from "./digits";

/** "09" and nine digits, however somebody has written the number. Undefined for any other. */
export function readMobileNumber(text: string): string | undefined {
  const digits = toLatinDigits(text).replace(/[\s().-]/g, "");
  const [, number] = /^(?:\+98|0098|98|0)?(9\d{9})$/.exec(digits) ?? [];
  return number && `0${number}`;
}
