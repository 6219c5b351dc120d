import { db } from "@/store/core/db";
import { repositories } from "@/store/repositories/repositories";
import type { StudentInput } from "@/store/repositories/student-repository";
import { studentNameKey } from "@/store/rules/student-names";
import type { StudentCsvRow } from "./parse-student-csv";

export interface StudentImportResult {
  added: number;
  duplicates: number;
  errors: number;
}

/**
 * Adds the students of a file whom the classroom doesn't have yet, all of them or none. The look at the classroom and
 * the write are one transaction, so the same file given in two tabs doubles nobody.
 */
export async function importStudentRows(
  rows: readonly StudentCsvRow[],
  classroomId: string,
): Promise<StudentImportResult> {
  const result: StudentImportResult = { added: 0, duplicates: 0, errors: 0 };
  let inputs: StudentInput[] = [];
  try {
    await db.transaction("rw", db.students, async () => {
      const students = await repositories.student.getByClassroomId(classroomId);
      const names = new Set(students.map(studentNameKey));
      const codes = new Set(students.map((student) => student.nationalCode).filter(Boolean));
      inputs = rows.flatMap((row) => {
        if (!row.firstName || !row.lastName || row.birthdateUnreadable) {
          result.errors++;
          return [];
        }
        const name = studentNameKey(row);
        if (names.has(name) || codes.has(row.nationalCode)) {
          result.duplicates++;
          return [];
        }
        names.add(name);
        if (row.nationalCode) codes.add(row.nationalCode);
        return [toInput(row, classroomId)];
      });
      if (inputs.length) await repositories.student.createMany(inputs);
    });
    return { ...result, added: inputs.length };
  } catch (error) {
    if (inputs.length === 0) throw error;
    return { ...result, errors: result.errors + inputs.length };
  }
}

function toInput(row: StudentCsvRow, classroomId: string): StudentInput {
  const { firstName, lastName, nationalCode, studentNumber, birthdate, parentName, parentPhone } = row;
  return {
    classroomId,
    firstName,
    lastName,
    nationalCode,
    studentNumber,
    birthdate,
    parentName,
    parentPhone,
  };
}
