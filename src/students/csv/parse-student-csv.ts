import { decodeCsvBytes, detectDelimiter, splitCsvLine } from "@/store/rules/csv-text";
import { toLatinDigits, toPersianDigits } from "@/store/rules/digits";
import { hasInvalidNationalCodeChecksum } from "@/store/rules/national-code";
import { readNationalCode, readPhone } from "@/store/rules/spreadsheet-cells";
import { isNationalCodeCopy, parseBirthdateCell } from "@/store/rules/student-identity";
import { normalizeStudentName, studentNameKey } from "@/store/rules/student-names";
import { CsvReadError } from "./csv-read-error";
import { STUDENT_CSV_HEADERS } from "./student-csv-file";

export const CSV_ENCODING_ERROR_TEXT =
  "کدگذاری فایل خوانده نشد. فایل را در اکسل با «CSV UTF-8» ذخیره کن و دوباره بده.";

/** One student as the file tells of her. */
export interface StudentCsvRow {
  /** Counts the header as 1 and leaves blank lines out. */
  line: number;
  classroomName: string;
  firstName: string;
  lastName: string;
  nationalCode?: string;
  nationalCodeSuspect?: true;
  studentNumber?: number;
  birthdate?: string;
  /** There is a date, but nobody can tell which. */
  birthdateUnreadable?: true;
  parentName?: string;
  parentPhone?: string;
  specialNeeds?: string;
  familyStatus?: string;
}

export interface ExistingStudent {
  firstName: string;
  lastName: string;
  nationalCode?: string;
}

interface CsvContext {
  /** The classroom's students. */
  existing: readonly ExistingStudent[];
  className: string;
}

type StudentCsvResult =
  | { ok: true; rows: StudentCsvRow[]; duplicates: StudentCsvRow[] }
  | { ok: false; rows: []; duplicates: []; error: string };

/** Reads the whole file or nothing of it. */
export function parseStudentCsv(bytes: Uint8Array, { existing, className }: CsvContext): StudentCsvResult {
  try {
    const rows = readRows(decode(bytes), className);
    return { ok: true, rows, duplicates: findCsvDuplicates(rows, existing) };
  } catch (error) {
    if (!(error instanceof CsvReadError)) throw error;
    return { ok: false, rows: [], duplicates: [], error: error.message };
  }
}

function decode(bytes: Uint8Array): string {
  if (bytes.length === 0) {
    throw new CsvReadError(
      "فایل بدون هیچ داده‌ای رسید (۰ بایت). یک بار دیگر انتخابش کن؛ اگر باز هم صفر بایت آمد، خود فایل روی گوشی خالی ذخیره شده است.",
    );
  }
  const text = decodeCsvBytes(bytes);
  if (text === undefined) throw new CsvReadError(CSV_ENCODING_ERROR_TEXT);
  return text;
}

function readRows(text: string, className: string): StudentCsvRow[] {
  const [header, ...lines] = text
    .replace("\uFEFF", "")
    .split(/\r\n|\r|\n/)
    .filter((line) => line.trim());
  if (header === undefined) throw new CsvReadError("فایل خالی است؛ هیچ سطری در آن نیست.");
  const delimiter = detectDelimiter(header);
  checkCsvHeader(splitCsvLine(header, delimiter));
  // A row that was emptied in the spreadsheet still has its delimiters, and its number there.
  const students = lines
    .map((line, index) => ({ line: index + 2, cells: splitCsvLine(line, delimiter) }))
    .filter(({ cells }) => cells.some((cell) => cell.trim()));
  if (students.length === 0) {
    throw new CsvReadError("فایل فقط سرآیند دارد و هیچ دانش‌آموزی نیست؛ فهرست خالی است.");
  }
  return students.map(({ line, cells }) => readRow(cells, line, className));
}

/** Further columns may follow: offices add remarks of their own. */
function checkCsvHeader(cells: readonly string[]): void {
  const found = cells.map((cell) => normalizeStudentName(cell.replace("\uFEFF", "").replace(/^'/, "")));
  const expected = STUDENT_CSV_HEADERS.map(normalizeStudentName);
  const missing = STUDENT_CSV_HEADERS.find((_, index) => !found.includes(expected[index] ?? ""));
  const isInOrder = expected.every((name, index) => found[index] === name);
  if (isInOrder) return;
  const reason = missing ? `ستون «${missing}» پیدا نشد` : "ستون‌ها به ترتیب دیگری‌اند";
  throw new CsvReadError(
    `سرآیند فایل با قالب فهرست دورویک نمی‌خواند؛ ${reason}. فایل را از همان صفحه‌ی «دانش‌آموزان ← فهرست» بگیر.`,
  );
}

function readRow(cells: readonly string[], line: number, className: string): StudentCsvRow {
  const cell = (header: (typeof STUDENT_CSV_HEADERS)[number]) =>
    cells[STUDENT_CSV_HEADERS.indexOf(header)]?.trim() || undefined;
  const firstName = cell("نام");
  const lastName = cell("نام خانوادگی");
  if (!firstName || !lastName) {
    throw new CsvReadError(`ردیف ${toPersianDigits(line)}: نام یا نام خانوادگی خالی است. فایل را درست کن.`);
  }
  const nationalCode = readNationalCode(cell("کد ملی"));
  const birthdateCell = cell("تاریخ تولد (شمسی)");
  const birthdate = birthdateCell && parseBirthdateCell(birthdateCell);
  return {
    line,
    classroomName: cell("کلاس") ?? className,
    firstName,
    lastName,
    nationalCode,
    ...(hasInvalidNationalCodeChecksum(nationalCode) && { nationalCodeSuspect: true }),
    studentNumber: readStudentNumber(cell("شماره دانش‌آموزی"), nationalCode),
    birthdate,
    ...(birthdateCell && !birthdate && { birthdateUnreadable: true }),
    parentName: cell("نام ولی"),
    parentPhone: readPhone(cell("شماره ولی")),
    specialNeeds: cell("نیاز ویژه"),
    familyStatus: cell("وضعیت خانوادگی"),
  };
}

function readStudentNumber(cell: string | undefined, nationalCode: string | undefined): number | undefined {
  if (!cell || isNationalCodeCopy(cell, nationalCode)) return undefined;
  const digits = toLatinDigits(cell);
  const number = Number(digits);
  return /^\d+$/.test(digits) && Number.isSafeInteger(number) ? number : undefined;
}

/** For the preview. The import itself looks again, at the students of that moment. */
function findCsvDuplicates(
  rows: readonly StudentCsvRow[],
  existing: readonly ExistingStudent[],
): StudentCsvRow[] {
  const names = new Set(existing.map(studentNameKey));
  const codes = new Set(existing.map((student) => student.nationalCode).filter(Boolean));
  const seen = new Set<string>();
  return rows.filter((row) => {
    const key = studentNameKey(row);
    const isDuplicate = seen.has(key) || names.has(key) || codes.has(row.nationalCode);
    seen.add(key);
    return isDuplicate;
  });
}
