import type {
  Classroom,
  ClassroomSchoolLink,
  SchoolContact,
  Student,
  StudentSchoolLink,
} from "@/store/core/records";
import { toLatinDigits } from "./digits";
import { schoolContactFrom } from "./school-link";

/** How changes of the school meet what the teacher has typed: the school corrects its own values and leaves the teacher's. */

type IdentityField = "name" | "nationalCode";
type IdentityPatch = Partial<Pick<Student, "firstName" | "lastName" | "nationalCode">>;
type StudentIdentity = { [Field in keyof IdentityPatch]?: string | null };
type NormalizeName = (name: string) => string;
/** A key without a value removes the field. */
type ContactPatch = { [Field in keyof SchoolContact]?: SchoolContact[Field] | undefined };

interface IdentityMerge {
  patch: IdentityPatch;
  /** The fields that now hold the school's value. */
  fromSchool: IdentityField[];
  /** The fields on which both sides differ and the teacher has to decide. */
  ask: IdentityField[];
}

export function identityPatchFor(
  student: StudentIdentity,
  school: StudentIdentity,
  normalizeName: NormalizeName,
  choices: Partial<Record<IdentityField, "school" | "mine">> = {},
): IdentityMerge {
  const merge: IdentityMerge = { patch: {}, fromSchool: [], ask: [] };

  function settle(field: IdentityField, isSame: boolean, isOwnEmpty: boolean, schoolValues: IdentityPatch) {
    if (isSame || isOwnEmpty || choices[field] === "school") {
      if (!isSame) Object.assign(merge.patch, schoolValues);
      merge.fromSchool.push(field);
    } else if (choices[field] !== "mine") {
      merge.ask.push(field);
    }
  }

  const own = nameOf(student);
  const name = nameOf(school);
  if (name.firstName || name.lastName) {
    const isSame =
      normalizeName(own.firstName) === normalizeName(name.firstName) &&
      normalizeName(own.lastName) === normalizeName(name.lastName);
    settle("name", isSame, !own.firstName && !own.lastName, name);
  }

  const ownCode = digitsOf(student.nationalCode);
  const nationalCode = digitsOf(school.nationalCode);
  if (nationalCode) settle("nationalCode", ownCode === nationalCode, !ownCode, { nationalCode });
  return merge;
}

/** A field once taken from the school keeps following it; the others stay the teacher's. */
export function identityUpdateFor(
  student: StudentIdentity,
  link: StudentSchoolLink,
  school: StudentIdentity,
  normalizeName: NormalizeName,
): Pick<IdentityMerge, "patch" | "fromSchool"> {
  const followed = link.fromSchool ?? [];
  const sideOf = (field: IdentityField) => (followed.includes(field) ? "school" : "mine");
  const choices = { name: sideOf("name"), nationalCode: sideOf("nationalCode") } as const;
  const { patch, fromSchool } = identityPatchFor(student, school, normalizeName, choices);
  return { patch, fromSchool: [...new Set([...followed, ...fromSchool])] };
}

/** The school's new contact goes where the teacher has nothing, or still has what the school sent last. */
export function contactUpdateFor(
  student: Partial<Student>,
  link: StudentSchoolLink,
  school: unknown,
): { patch: ContactPatch; snapshot: SchoolContact; changed: boolean } {
  const current = schoolContactFrom(student);
  const base = link.schoolContact ?? current;
  const next = schoolContactFrom(school);
  const patch: ContactPatch = {};

  function isTaken(textOf: (contact: SchoolContact) => string): boolean {
    const [own, last, incoming] = [textOf(current), textOf(base), textOf(next)];
    // Without a snapshot nothing shows that a value came from the school: it may be replaced, never removed.
    if (!incoming && !link.schoolContact) return false;
    return own !== incoming && (!own || own === last);
  }

  if (isTaken(({ parentName }) => parentName ?? "")) patch.parentName = next.parentName;
  if (isTaken(phoneText)) {
    patch.parentPhone = next.parentPhone;
    patch.parentPhoneOwner = next.parentPhoneOwner;
  }
  if (isTaken(extraPhonesText)) patch.extraPhones = next.extraPhones;
  if (isTaken(({ birthdate }) => birthdate ?? "")) patch.birthdate = next.birthdate;
  return { patch, snapshot: next, changed: Object.keys(patch).length > 0 };
}

export function withContactPatch<T extends Partial<Pick<Student, keyof SchoolContact>>>(
  record: T,
  patch: ContactPatch,
): T {
  const copy = { ...record, ...patch };
  for (const field of [
    "parentName",
    "parentPhone",
    "parentPhoneOwner",
    "extraPhones",
    "birthdate",
  ] as const) {
    if (copy[field] === undefined) delete copy[field];
  }
  return copy;
}

export interface ClassroomUpdate {
  patch: Partial<Pick<Classroom, "name" | "grade" | "yearStart" | "academicYear">>;
  /** The school's name of the classroom, to be remembered in the link. */
  schoolName: string;
  /** The school moved the classroom to another grade, but the teacher's own subjects hold it where it is. */
  gradeHeld: boolean;
}

export function classroomUpdateFor(
  current: { name: string; grade: number; year?: number | null; hasSubjects: boolean },
  link: ClassroomSchoolLink,
  school: { name?: string | null; grade?: number | null; year?: number | null },
  formatYear: (yearStart: number) => string,
): ClassroomUpdate {
  const name = school.name?.trim() ?? "";
  const lastName = link.schoolName ?? current.name;
  const update: ClassroomUpdate = { patch: {}, schoolName: name || lastName, gradeHeld: false };
  const isNameOfSchool = !current.name.trim() || current.name === lastName;
  if (name && name !== current.name && isNameOfSchool) update.patch.name = name;
  if (!link.fromSchool?.includes("gradeYear")) return update;

  const { grade, year } = school;
  if (isWholeWithin(grade, 1, 12) && grade !== current.grade) {
    if (current.hasSubjects) update.gradeHeld = true;
    else update.patch.grade = grade;
  }
  if (isWholeWithin(year, 1301, 1599) && year !== current.year) {
    update.patch.yearStart = year;
    update.patch.academicYear = formatYear(year);
  }
  return update;
}

function nameOf({ firstName, lastName }: StudentIdentity): { firstName: string; lastName: string } {
  return { firstName: firstName?.trim() ?? "", lastName: lastName?.trim() ?? "" };
}

function digitsOf(code: string | null | undefined): string {
  return toLatinDigits(code ?? "").replace(/[^0-9]/g, "");
}

function phoneText({ parentPhone, parentPhoneOwner }: SchoolContact): string {
  return parentPhone ? `${parentPhone}|${parentPhoneOwner ?? "father"}` : "";
}

function extraPhonesText({ extraPhones }: SchoolContact): string {
  return extraPhones ? JSON.stringify(extraPhones.map(({ owner, number }) => [owner, number])) : "";
}

function isWholeWithin(value: unknown, min: number, max: number): value is number {
  return typeof value === "number" && Number.isInteger(value) && value >= min && value <= max;
}
