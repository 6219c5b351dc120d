import { toPersianDigits } from "./digits";

/** The chapter that the books don't count is the repetition of last year. */
export function chapterName(number: number): string {
  return number === 0 ? "مرور" : `فصل ${toPersianDigits(number)}`;
}
