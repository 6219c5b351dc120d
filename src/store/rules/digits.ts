/**
 * Every other character stays: whole sentences pass through here, the hyphen of an academic year included. Rows of other
 * devices may hold null where a text belongs, and must not break a page.
 */
export function toPersianDigits(value: number | string | null | undefined): string {
  return String(value ?? "").replace(/[0-9]/g, (digit) => String.fromCharCode(digit.charCodeAt(0) + 0x6c0));
}

/** For what somebody has written: links and words with Latin letters keep their digits. */
export function toPersianText(text: string | null | undefined): string {
  return (text ?? "").replace(/[!-~]+/g, (run) => (/[a-z]/i.test(run) ? run : toPersianDigits(run)));
}

/** Comes before every reading of what a teacher typed; phone keyboards write Persian digits or Arabic-Indic ones. */
export function toLatinDigits(text: string): string {
  return text.replace(/[\u06f0-\u06f9\u0660-\u0669]/g, (digit) => String(digit.charCodeAt(0) & 0xf));
}
