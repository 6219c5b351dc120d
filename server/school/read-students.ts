import type { ExtraPhone, PhoneOwner, SchoolFile } from "@/store/core/records";
import { hasInvalidNationalCodeChecksum } from "@/store/rules/national-code";
import { readNationalCode, readPhone } from "@/store/rules/spreadsheet-cells";
import { parseBirthdateCell } from "@/store/rules/student-identity";
import { normalizeStudentName } from "@/store/rules/student-names";
import { readParentsStatus, readSpecialNeed } from "./labels";
import type { OfficeFiles, OfficeRow } from "./office-files";
import { type Classes, classCodeOf, keyOf, partsOf } from "./read-classes";

export interface ListedStudent {
  classCode: string;
  content: StudentContent;
  secrets: StudentSecrets;
}

/** As devices are told of a student. */
export interface StudentContent {
  firstName: string;
  lastName: string;
  parentName?: string;
  parentPhone?: string;
  parentPhoneOwner?: PhoneOwner;
  extraPhones?: ExtraPhone[];
  /** Gregorian, YYYY-MM-DD. */
  birthdate?: string;
}

/** The part that is kept encrypted. */
export interface StudentSecrets extends SchoolFile {
  nationalCode?: string;
}

const REQUIRED = ["کد کلاس", "شماره دانش‌آموزی", "نام", "نام خانوادگی"] as const;
const PHONES = ["موبایل پدر", "موبایل مادر", "موبایل دانش‌آموز"] as const;
const OWNERS = ["father", "mother", "student"] as const;
const SCHOOL_FILE = ["نیاز ویژه", "وضعیت خانوادگی"] as const;
const OPTIONAL = ["کد ملی", "تاریخ تولد (شمسی)", "نام ولی", ...PHONES, ...SCHOOL_FILE] as const;
type Row = OfficeRow<(typeof REQUIRED)[number] | (typeof OPTIONAL)[number]>;

/** By the office's own numbers. */
export function readStudents(files: OfficeFiles, classes: Classes | undefined) {
  const students = new Map<string, ListedStudent>();
  const table = files.open<keyof Row["cells"]>("students.csv", REQUIRED, OPTIONAL);
  for (const row of table?.rows ?? []) {
    const { cells, refuse } = row;
    const number = keyOf(cells["شماره دانش‌آموزی"]);
    if (students.has(number)) refuse(`the student's number "${cells["شماره دانش‌آموزی"]}" is used twice.`);
    for (const column of REQUIRED.slice(1)) if (!cells[column]) refuse(`"${column}" is empty.`);
    const classCode = classCodeOf(row, classes);
    students.set(number, { classCode, content: readContent(row), secrets: readSecrets(row) });
  }
  /** Whether the office keeps the school file: then it also says who has nothing in it. */
  const sealsSchoolFile = SCHOOL_FILE.some((column) => table?.has(column));
  return { students, sealsSchoolFile };
}

function readContent({ cells, refuse }: Row): StudentContent {
  const birthdateCell = cells["تاریخ تولد (شمسی)"];
  const birthdate = parseBirthdateCell(birthdateCell);
  if (birthdateCell && !birthdate) refuse(`the date "${birthdateCell}" can't be read.`);
  const [phone, ...extraPhones] = PHONES.flatMap((column, index) => {
    const number = readPhone(cells[column]);
    const owner = OWNERS[index];
    return number && owner ? [{ owner, number }] : [];
  });
  return {
    // In Persian letters: phones show these names in place of the teacher's own.
    firstName: normalizeStudentName(cells.نام),
    lastName: normalizeStudentName(cells["نام خانوادگی"]),
    ...(cells["نام ولی"] && { parentName: normalizeStudentName(cells["نام ولی"]) }),
    ...(phone && { parentPhone: phone.number, parentPhoneOwner: phone.owner }),
    ...(extraPhones.length > 0 && { extraPhones }),
    ...(birthdate && { birthdate }),
  };
}

function readSecrets({ cells, refuse, warn }: Row): StudentSecrets {
  const nationalCode = readNationalCode(cells["کد ملی"]);
  if (nationalCode && (hasInvalidNationalCodeChecksum(nationalCode) || /^\d{8,9}$/.test(nationalCode)))
    warn("the check digit of the national code is wrong.");
  const specialNeeds = partsOf(cells["نیاز ویژه"]).flatMap((label) => {
    const need = readSpecialNeed(label);
    if (!need) refuse(`the application has no special need "${label}".`);
    return need ?? [];
  });
  const family = cells["وضعیت خانوادگی"];
  const parentsStatus = readParentsStatus(family);
  if (family && !parentsStatus) refuse(`the application has no family status "${family}".`);
  return {
    ...(nationalCode && { nationalCode }),
    ...(specialNeeds.length > 0 && { specialNeeds }),
    ...(parentsStatus && { familyStatus: { parentsStatus } }),
  };
}
