import { readMobileNumber } from "@/store/rules/mobile-number";
import type { OfficeFiles } from "./office-files";
import {
  type Classes,
  classCodeOf,
  type ListedClass,
  readClasses,
  readSubjects,
  readTimetable,
} from "./read-classes";
import { readStudents } from "./read-students";

const SUBJECTS = "درس‌ها";

interface ListedTeacher {
  classCode: string;
  phone: string;
  /** Empty for the teacher of the whole class. */
  subjectIds: string[];
}

/** What an office has sent in for one school year. With mistakes in the files it isn't to be used. */
export type SchoolLists = ReturnType<typeof readLists>;

export function readLists(files: OfficeFiles) {
  const classes = readClasses(files);
  const { students, sealsSchoolFile } = readStudents(files, classes);
  const teachers = readTeachers(files, classes);
  const alternates = readTimetable(files, classes);
  return {
    classes: classes ?? new Map<string, ListedClass>(),
    students,
    sealsSchoolFile,
    teachers,
    alternates,
  };
}

function readTeachers(files: OfficeFiles, classes: Classes | undefined): ListedTeacher[] {
  const seen = new Set<string>();
  const table = files.open("teachers.csv", ["کد کلاس", "موبایل", SUBJECTS]);
  return (table?.rows ?? []).map((row) => {
    const { cells, refuse } = row;
    const classCode = classCodeOf(row, classes);
    const phone = readMobileNumber(cells.موبایل) ?? "";
    if (!phone) refuse(`"${cells.موبایل}" isn't a mobile number.`);
    else if (seen.has(`${phone} ${classCode}`))
      refuse("there is an earlier line for the same class and teacher.");
    seen.add(`${phone} ${classCode}`);
    return { classCode, phone, subjectIds: readSubjects(row, classes?.get(classCode), cells[SUBJECTS]) };
  });
}
