import { toLatinDigits } from "@/store/rules/digits";

/** The address that dials a number as people write it, or undefined for what is none. */
export function phoneAddress(phone: string): string | undefined {
  const number = toLatinDigits(phone).replace(/[\s.\p{Pd}\p{Ps}\p{Pe}\p{Cf}]/gu, "");
  return /^\+?\d+$/.test(number) ? `tel:${number}` : undefined;
}
