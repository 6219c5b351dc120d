import type { Classroom, ClassroomSchoolLink, Student } from "@/store/core/records";
import { repositories } from "@/store/repositories/repositories";
import { toLatinDigits } from "@/store/rules/digits";
import { groupBy } from "@/store/rules/group-by";
import { classroomSchoolLinkOf, isSchoolLinkActive, studentSchoolLinkOf } from "@/store/rules/school-link";
import { nameKeyOf } from "../../link/match-students";
import { isFromSchool } from "../../link/school-moves";

/*
 * A student can stand twice in a linked classroom: in the teacher's own row with its history, and in one that was made
 * from the school's list.
 */

export interface RepairRow {
  /** Made from the school's list. */
  duplicateId: string;
  /** The teacher's own rows that may be the same student. */
  candidates: string[];
  suggested?: string;
  method?: "code" | "name";
  /** Equal national codes are a pair unless the teacher says otherwise. */
  checked: boolean;
  /** The names are equal, but the national codes are not. */
  codeMismatch?: true;
}

type Identity = Pick<Student, "id" | "firstName" | "lastName" | "nationalCode">;

interface SchoolDuplicates {
  classroom: Classroom;
  link: ClassroomSchoolLink;
  duplicates: Student[];
  olds: Student[];
}

/** Null where no school has a say. */
export async function findSchoolDuplicates(classroomId: string): Promise<SchoolDuplicates | null> {
  const classroom = await repositories.classroom.getById(classroomId);
  const link = classroomSchoolLinkOf(classroom);
  if (!classroom || !link || !isSchoolLinkActive(link)) return null;
  const duplicates: Student[] = [];
  const olds: Student[] = [];
  for (const student of await repositories.student.getByClassroomId(classroomId)) {
    const own = studentSchoolLinkOf(student);
    if (!own) olds.push(student);
    else if (own.organizationId === link.organizationId && isFromSchool(student)) duplicates.push(student);
  }
  return { classroom, link, duplicates, olds };
}

export async function countSchoolDuplicates(classroomId: string): Promise<number> {
  const found = await findSchoolDuplicates(classroomId);
  if (!found) return 0;
  return pairSchoolDuplicates(found.duplicates, found.olds).filter(({ candidates }) => candidates.length)
    .length;
}

export function pairSchoolDuplicates(
  duplicates: readonly Identity[],
  olds: readonly Identity[],
): RepairRow[] {
  const byCode = groupBy(olds, ({ nationalCode }) => nationalCodeKey(nationalCode));
  const byName = groupBy(olds, nameKeyOf);
  const rows = duplicates.map((duplicate): RepairRow => {
    const duplicateId = duplicate.id;
    const code = nationalCodeKey(duplicate.nationalCode);
    const sameCode = code ? (byCode.get(code) ?? []) : [];
    const found = sameCode.length ? sameCode : (byName.get(nameKeyOf(duplicate)) ?? []);
    const candidates = found.map(({ id }) => id);
    const [only, ...others] = found;
    if (!only || others.length) return { duplicateId, candidates, checked: false };
    if (sameCode.length)
      return { duplicateId, candidates, suggested: only.id, method: "code", checked: true };
    const ownCode = nationalCodeKey(only.nationalCode);
    const codeMismatch = code !== "" && ownCode !== "";
    return {
      duplicateId,
      candidates,
      suggested: only.id,
      method: "name",
      checked: false,
      ...(codeMismatch && { codeMismatch }),
    };
  });

  const suggestions = groupBy(rows, ({ suggested }) => suggested ?? "");
  return rows.map((row) => {
    if (!row.suggested || suggestions.get(row.suggested)?.length === 1) return row;
    return { duplicateId: row.duplicateId, candidates: row.candidates, checked: false };
  });
}

/** Spreadsheets lose the zeros at the beginning. */
export function nationalCodeKey(code: string | null | undefined): string {
  const digits = toLatinDigits(code ?? "").replace(/[\s\-\u200c\u200e\u200f]/g, "");
  return /^\d{8,9}$/.test(digits) ? digits.padStart(10, "0") : digits;
}
