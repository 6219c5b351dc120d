const MARKS = [
  { encoding: "utf-8", bytes: [0xef, 0xbb, 0xbf] },
  { encoding: "utf-16le", bytes: [0xff, 0xfe] },
  { encoding: "utf-16be", bytes: [0xfe, 0xff] },
];
const ZERO_SHARE = 0.15;
const GARBLED_SHARE = 0.05;
const LOOKED_AT = 4000;

/**
 * Spreadsheets save in UTF-8, in UTF-16 or in the Windows Arabic code page, with a mark at the start or without.
 * Undefined for what is none of them.
 */
export function decodeCsvBytes(bytes: Uint8Array): string | undefined {
  const mark = MARKS.find((candidate) => candidate.bytes.every((byte, index) => bytes[index] === byte));
  const encoding = mark?.encoding ?? guessUtf16(bytes);
  if (encoding) return decode(bytes.subarray(mark?.bytes.length ?? 0), encoding);
  return decode(bytes, "utf-8", true) ?? decodeArabicCodePage(bytes);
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

/** Which sign stands between the cells: spreadsheets take the one of their language. */
export function detectDelimiter(header: string): string {
  const count = (delimiter: string) => header.split(delimiter).length;
  return [",", ";", "\t"].reduce((best, next) => (count(next) > count(best) ? next : best));
}

export function splitCsvLine(line: string, delimiter: string): string[] {
  const cells: string[] = [];
  let cell = "";
  let isQuoted = false;
  for (let index = 0; index < line.length; index++) {
    const character = line[index];
    if (isQuoted && character === '"' && line[index + 1] === '"') {
      cell += '"';
      index++;
    } else if (character === '"') {
      isQuoted = !isQuoted;
    } else if (character === delimiter && !isQuoted) {
      cells.push(cell);
      cell = "";
    } else {
      cell += character;
    }
  }
  return [...cells, cell];
}
