import { toLatinDigits, toPersianDigits } from "@/store/rules/digits";
import { isNationalCodeCopy, parseBirthdateCell } from "@/store/rules/student-identity";
import { normalizeStudentName, studentNameKey } from "@/store/rules/student-names";
import { hasInvalidNationalCodeChecksum } from "@/students/form/national-code";
import { CsvReadError } from "./csv-read-error";
import { decodeCsvBytes } from "./decode-csv-bytes";
import { STUDENT_CSV_HEADERS } from "./student-csv-file";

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

export type StudentCsvResult =
  | { ok: true; rows: StudentCsvRow[]; duplicates: StudentCsvRow[] }
  | { ok: false; rows: []; duplicates: []; error: string };

/** Reads the whole file or nothing of it. */
export function parseStudentCsv(bytes: Uint8Array, { existing, className }: CsvContext): StudentCsvResult {
  try {
    const rows = readRows(decodeCsvBytes(bytes), className);
    return { ok: true, rows, duplicates: findCsvDuplicates(rows, existing) };
  } catch (error) {
    if (!(error instanceof CsvReadError)) throw error;
    return { ok: false, rows: [], duplicates: [], error: error.message };
  }
}

function readRows(text: string, className: string): StudentCsvRow[] {
  const [header, ...lines] = text
    .replace("\uFEFF", "")
    .split(/\r\n|\r|\n/)
    .filter((line) => line.trim());
  if (header === undefined) throw new CsvReadError("فایل خالی است؛ هیچ سطری در آن نیست.");
  const delimiter = detectDelimiter(header);
  checkCsvHeader(splitCsvLine(header, delimiter));
  if (lines.length === 0) {
    throw new CsvReadError("فایل فقط سرآیند دارد و هیچ دانش‌آموزی نیست؛ فهرست خالی است.");
  }
  return lines.map((line, index) => readRow(splitCsvLine(line, delimiter), index + 2, className));
}

function detectDelimiter(header: string): string {
  const count = (delimiter: string) => header.split(delimiter).length;
  return [",", ";", "\t"].reduce((best, next) => (count(next) > count(best) ? next : best));
}

function splitCsvLine(line: string, delimiter: string): string[] {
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

/** A spreadsheet takes the code for a number and drops its leading zeros. The check digit tells whether it was one. */
function readNationalCode(cell: string | undefined): string | undefined {
  const code = cell && toLatinDigits(cell);
  if (!code || !/^\d{8,9}$/.test(code)) return code;
  const whole = code.padStart(10, "0");
  return hasInvalidNationalCodeChecksum(whole) ? code : whole;
}

/** The guard against formulas stands before a "+", and a mobile number loses its zero as a code does. */
function readPhone(cell: string | undefined): string | undefined {
  const phone = cell && toLatinDigits(cell).replace(/^'/, "").trim();
  return phone && /^9\d{9}$/.test(phone) ? `0${phone}` : phone || undefined;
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
