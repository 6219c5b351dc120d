import { toLatinDigits } from "./digits";

/** Whether ten digits can't be a national code. It warns and never refuses: real codes of this kind exist on paper. */
export function hasInvalidNationalCodeChecksum(value: unknown): boolean {
  if (typeof value !== "string") return false;
  const code = toLatinDigits(value).trim();
  if (!/^\d{10}$/.test(code)) return false;
  if (/^(\d)\1*$/.test(code)) return true;

  const digits = Array.from(code, Number);
  const check = digits.pop();
  const rest = digits.reduce((sum, digit, place) => sum + digit * (10 - place), 0) % 11;
  return check !== (rest < 2 ? rest : 11 - rest);
}
