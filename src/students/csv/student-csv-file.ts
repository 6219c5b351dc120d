import { csvText } from "@/shell/output/csv";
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

export function studentCsvFile(rows: readonly StudentExportRow[]): TextOutputFile {
  return textFile({
    name: `dorvik-students-${rows.length}.csv`,
    mime: "text/csv",
    body: csvText([STUDENT_CSV_HEADERS, ...rows.map(cellsOf)]),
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
