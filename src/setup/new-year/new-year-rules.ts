import type { Branch, Classroom, Student } from "@/store/core/records";
import { TeacherError } from "@/store/core/teacher-error";
import type { StudentInput } from "@/store/repositories/student-repository";
import { yearStartOf } from "@/store/rules/academic-years";
import { branchOf } from "@/store/rules/classrooms";
import {
  gradeHasBranches,
  gradeOrdinalFa,
  isSecondaryGrade,
  MAX_GRADE,
  MIN_GRADE,
} from "@/store/rules/grades";

/** The next grade with the same students, the same grade with new ones, or only into the archive. */
export type NewYearAction = "promote" | "sameGrade" | "archiveOnly";

/** What becomes of one classroom. */
export interface NewYearChoice {
  classroomId: string;
  action: NewYearAction;
  newName?: string;
  branch?: Branch;
  /** The subjects that the teacher teaches in the new classroom. */
  subjectIds?: readonly string[];
  /** With "promote": those who come along. */
  carryStudentIds?: readonly string[];
  /** With "promote": special needs and family status come along, too. */
  copySensitive?: boolean;
}

export interface NewYearOutcome {
  fromClassroomId: string;
  action: NewYearAction;
  newClassroomId: string | null;
  /** Students in the new classroom. */
  enrolled: number;
}

export class NewYearError extends TeacherError {
  override readonly name = "NewYearError";
}

/** The last grade of each school stage: the pupils leave. */
export const NEW_YEAR_FINAL_GRADES: readonly number[] = [6, 9, 12];

export function availableNewYearActions(grade: number): NewYearAction[] {
  return nextGradeOf(grade) ? ["promote", "sameGrade", "archiveOnly"] : ["sameGrade", "archiveOnly"];
}

export function defaultNewYearAction(grade: number): NewYearAction {
  return nextGradeOf(grade) && !NEW_YEAR_FINAL_GRADES.includes(grade) ? "promote" : "archiveOnly";
}

export function newGradeFor(action: NewYearAction, grade: number): number | undefined {
  if (action === "archiveOnly") return undefined;
  return action === "sameGrade" ? grade : nextGradeOf(grade);
}

function nextGradeOf(grade: number): number | undefined {
  return Number.isInteger(grade) && grade >= MIN_GRADE && grade < MAX_GRADE ? grade + 1 : undefined;
}

const BOUNDARY = "[\\s\\u200c()\\-–_/،,]";

/** "چهارم الف" becomes "پنجم الف". A name without the grade as a word of its own stays. */
export function suggestedClassroomName(name: string, oldGrade: number, newGrade: number): string {
  const ordinal = gradeOrdinalFa(oldGrade);
  if (oldGrade === newGrade || ordinal === String(oldGrade)) return name;
  const word = new RegExp(`(^|${BOUNDARY})${ordinal}(?=$|${BOUNDARY})`);
  return name.replace(word, (_, before: string) => before + gradeOrdinalFa(newGrade));
}

export function nextYearStartOf(classroom: Classroom): number {
  const yearStart = yearStartOf(classroom);
  if (yearStart === undefined) throw new NewYearError("سال تحصیلی کلاس معلوم نیست");
  return yearStart + 1;
}

/** The same person in a new classroom. What was recorded stays with the old row. */
export function enrollmentFrom(student: Student, copySensitive: boolean): Omit<StudentInput, "classroomId"> {
  const { nationalCode, parentName, parentPhone, parentPhoneOwner, birthdate, extraPhones } = student;
  const { specialNeeds, familyStatus } = student;
  return {
    personId: student.personId || student.id,
    firstName: student.firstName,
    lastName: student.lastName,
    ...(nationalCode && { nationalCode }),
    ...(parentName && { parentName }),
    ...(parentPhone && { parentPhone }),
    ...(parentPhoneOwner && { parentPhoneOwner }),
    ...(birthdate && { birthdate }),
    ...(extraPhones?.length && { extraPhones: extraPhones.map((phone) => ({ ...phone })) }),
    ...(copySensitive && specialNeeds && { specialNeeds: [...specialNeeds] }),
    ...(copySensitive && familyStatus && { familyStatus: { ...familyStatus } }),
  };
}

/** What the teacher has decided in the wizard so far; "skip" leaves the classroom as it is. */
export interface NewYearDraft {
  action: NewYearAction | "skip";
  newName: string;
  carry: ReadonlySet<string>;
  copySensitive: boolean;
  branch?: Branch;
  subjectIds?: readonly string[];
}

/** The first thing that the new classroom still lacks. */
export function newYearDetailsError(
  classroom: Pick<Classroom, "grade" | "branch">,
  { action, newName, branch, subjectIds }: NewYearDraft,
): string | undefined {
  const grade = action === "skip" ? undefined : newGradeFor(action, classroom.grade);
  if (!grade) return undefined;
  if (!newName.trim()) return "نام کلاس تازه را بنویس";
  if (gradeHasBranches(grade) && !(branch ?? branchOf(classroom))) return "رشته‌ی کلاس تازه را انتخاب کن";
  if (isSecondaryGrade(grade) && !subjectIds?.length) return "دست‌کم یک درس از «درس‌های من» را انتخاب کن";
  return undefined;
}
