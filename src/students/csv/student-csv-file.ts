import { type TextOutputFile, textFile } from "@/shell/output/output-file";
import type { Student } from "@/store/core/records";
import { shamsiBirthdateCell } from "@/store/rules/student-identity";

/** The columns in their fixed order, for the writer and the reader. */
export const STUDENT_CSV_HEADERS = [
  "کلاس",
  "نام",
  "نام خانوادگی",
  "کد ملی",
  "شماره دانش‌آموزی",
  "تاریخ تولد (شمسی)",
  "نام ولی",
  "شماره ولی",
  "نیاز ویژه",
  "وضعیت خانوادگی",
] as const;

export interface StudentExportRow
  extends Pick<
    Student,
    "firstName" | "lastName" | "nationalCode" | "studentNumber" | "birthdate" | "parentName" | "parentPhone"
  > {
  classroomName: string;
  specialNeeds?: string;
  familyStatus?: string;
}

export function toExportRow(student: Student, classroomName: string): StudentExportRow {
  return {
    ...student,
    classroomName,
    specialNeeds: student.specialNeeds?.join("، "),
    familyStatus: student.familyStatus?.parentsStatus,
  };
}

/** Spreadsheets recognise the encoding by the mark at the start. */
export function studentCsvFile(rows: readonly StudentExportRow[]): TextOutputFile {
  const lines = [STUDENT_CSV_HEADERS, ...rows.map(cellsOf)];
  return textFile({
    name: `dorvik-students-${rows.length}.csv`,
    mime: "text/csv",
    body: `\uFEFF${lines.map((cells) => `${cells.map(escapeCsvCell).join(",")}\r\n`).join("")}`,
  });
}

function cellsOf(row: StudentExportRow) {
  return [
    row.classroomName,
    row.firstName,
    row.lastName,
    row.nationalCode,
    row.studentNumber,
    shamsiBirthdateCell(row.birthdate),
    row.parentName,
    row.parentPhone,
    row.specialNeeds,
    row.familyStatus,
  ];
}

/** What a spreadsheet would take for a formula gets an apostrophe, which turns it into a text. */
export function escapeCsvCell(value: string | number | null | undefined): string {
  const text = String(value ?? "");
  const safe = /^[=+\-@\t\r]/.test(text) ? `'${text}` : text;
  return /[",\r\n]/.test(safe) ? `"${safe.replaceAll('"', '""')}"` : safe;
}
