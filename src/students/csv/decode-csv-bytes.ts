import { CsvReadError } from "./csv-read-error";

export const CSV_ENCODING_ERROR_TEXT =
  "کدگذاری فایل خوانده نشد. فایل را در اکسل با «CSV UTF-8» ذخیره کن و دوباره بده.";

const MARKS = [
  { encoding: "utf-8", bytes: [0xef, 0xbb, 0xbf] },
  { encoding: "utf-16le", bytes: [0xff, 0xfe] },
  { encoding: "utf-16be", bytes: [0xfe, 0xff] },
];
const ZERO_SHARE = 0.15;
const GARBLED_SHARE = 0.05;
const LOOKED_AT = 4000;

/** Spreadsheets save in UTF-8, in UTF-16 or in the Windows Arabic code page, with a mark at the start or without. */
export function decodeCsvBytes(bytes: Uint8Array): string {
  if (bytes.length === 0) {
    throw new CsvReadError(
      "فایل بدون هیچ داده‌ای رسید (۰ بایت). یک بار دیگر انتخابش کن؛ اگر باز هم صفر بایت آمد، خود فایل روی گوشی خالی ذخیره شده است.",
    );
  }
  const mark = MARKS.find((candidate) => candidate.bytes.every((byte, index) => bytes[index] === byte));
  const encoding = mark?.encoding ?? guessUtf16(bytes);
  const text = encoding
    ? decode(bytes.subarray(mark?.bytes.length ?? 0), encoding)
    : (decode(bytes, "utf-8", true) ?? decodeArabicCodePage(bytes));
  if (text === undefined) throw new CsvReadError(CSV_ENCODING_ERROR_TEXT);
  return text;
}

/** Half of the bytes of Latin characters, digits and separators are zeros there. */
function guessUtf16(bytes: Uint8Array): string | undefined {
  if (shareOfZeros(bytes, 1) > ZERO_SHARE) return "utf-16le";
  return shareOfZeros(bytes, 0) > ZERO_SHARE ? "utf-16be" : undefined;
}

function shareOfZeros(bytes: Uint8Array, start: number): number {
  let zeros = 0;
  for (let index = start; index < bytes.length; index += 2) if (bytes[index] === 0) zeros++;
  return zeros / Math.max(1, Math.ceil((bytes.length - start) / 2));
}

/** The code page has no Persian yeh, so whatever saved the file has put the Arabic one in its place. */
function decodeArabicCodePage(bytes: Uint8Array): string | undefined {
  return decode(bytes, "windows-1256")?.replaceAll("\u064a", "\u06cc");
}

function decode(bytes: Uint8Array, encoding: string, fatal = false): string | undefined {
  try {
    const text = new TextDecoder(encoding, { fatal, ignoreBOM: true }).decode(bytes);
    return looksGarbled(text) ? undefined : text;
  } catch {
    return undefined;
  }
}

function looksGarbled(text: string): boolean {
  const start = text.slice(0, LOOKED_AT);
  // biome-ignore lint/suspicious/noControlCharactersInRegex: texts have none of them, wrongly decoded bytes many.
  const strange = start.match(/[\0-\x08\x0e-\x1f\ufffd]/g)?.length ?? 0;
  return strange > start.length * GARBLED_SHARE;
}
