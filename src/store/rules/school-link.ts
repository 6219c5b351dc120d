import type {
  Classroom,
  ClassroomSchoolLink,
  ExtraPhone,
  PhoneOwner,
  SchoolContact,
  SchoolFile,
  Student,
  StudentSchoolLink,
} from "@/store/core/records";
import { decodeScheduleCells, encodeScheduleCells, type ScheduleCell } from "./school-schedule";
import { isDateText, isNonEmptyText, isRecord, trimmedText } from "./untrusted";

/**
 * The link of a classroom and its students to a school, as it lies in their records. The records travel between
 * versions and servers, so every reader checks what it finds. All of them build their result in one order of keys:
 * whether the school changed anything is decided by comparing JSON texts.
 */

type Missing = null | undefined;
type LinkedClassroom = Pick<Classroom, "schoolLink">;
type LinkedStudent = Pick<Student, "schoolLink">;

const MAX_EXTRA_PHONES = 2;

export function classroomSchoolLinkOf(classroom: LinkedClassroom | Missing): ClassroomSchoolLink | undefined {
  const stored: unknown = classroom?.schoolLink;
  if (!isRecord(stored)) return undefined;
  const { organizationId, orgClassroomId, linkId, assignmentId } = stored;
  if (!isNonEmptyText(organizationId) || !isNonEmptyText(orgClassroomId)) return undefined;
  if (!isNonEmptyText(linkId) || !isNonEmptyText(assignmentId)) return undefined;
  const link: ClassroomSchoolLink = {
    organizationId,
    orgClassroomId,
    organizationName: isNonEmptyText(stored.organizationName) ? stored.organizationName : "",
    linkId,
    assignmentId,
    kind: stored.kind === "subject" ? "subject" : "homeroom",
    linkedAt: isNonEmptyText(stored.linkedAt) ? stored.linkedAt : "",
  };
  if (isNonEmptyText(stored.unlinkedAt)) link.unlinkedAt = stored.unlinkedAt;
  if (listHolds(stored.fromSchool, "gradeYear")) link.fromSchool = ["gradeYear"];
  if (typeof stored.schoolName === "string") link.schoolName = stored.schoolName;
  if (Array.isArray(stored.scheduleBase)) {
    link.scheduleBase = encodeScheduleCells(decodeScheduleCells(stored.scheduleBase));
  }
  return link;
}

export function studentSchoolLinkOf(student: LinkedStudent | Missing): StudentSchoolLink | undefined {
  const stored: unknown = student?.schoolLink;
  if (!isRecord(stored)) return undefined;
  const { organizationId, orgStudentId, departed } = stored;
  if (!isNonEmptyText(organizationId) || !isNonEmptyText(orgStudentId)) return undefined;
  const link: StudentSchoolLink = { organizationId, orgStudentId };
  const fromSchool = (["name", "nationalCode"] as const).filter((field) =>
    listHolds(stored.fromSchool, field),
  );
  if (fromSchool.length) link.fromSchool = fromSchool;
  if (departed === "left" || departed === "moved") link.departed = departed;
  if (isRecord(stored.schoolContact)) link.schoolContact = schoolContactFrom(stored.schoolContact);
  return link;
}

export function deletedSchoolStudentsOf(
  classroom: Pick<Classroom, "deletedSchoolStudents"> | Missing,
): string[] {
  const stored: unknown = classroom?.deletedSchoolStudents;
  return Array.isArray(stored) ? stored.filter(isNonEmptyText) : [];
}

/** From anything that carries contact fields: a student, an entry of the school's list, a change it sends. */
export function schoolContactFrom(source: unknown): SchoolContact {
  const contact: SchoolContact = {};
  if (!isRecord(source)) return contact;
  const parentName = trimmedText(source.parentName);
  const parentPhone = trimmedText(source.parentPhone);
  const birthdate = trimmedText(source.birthdate);
  const extraPhones = readExtraPhones(source.extraPhones);
  if (parentName) contact.parentName = parentName;
  if (parentPhone) {
    contact.parentPhone = parentPhone;
    const owner = source.parentPhoneOwner;
    // A phone without an owner is the father's.
    if (owner === "mother" || owner === "student") contact.parentPhoneOwner = owner;
  }
  if (extraPhones.length) contact.extraPhones = extraPhones;
  if (isDateText(birthdate)) contact.birthdate = birthdate;
  return contact;
}

/** What the school registered about the student. */
export function schoolFileOf(student: Pick<Student, "schoolFile"> | Missing): SchoolFile | undefined {
  const { specialNeeds, familyStatus } = student?.schoolFile ?? {};
  const file: SchoolFile = {};
  if (Array.isArray(specialNeeds) && specialNeeds.length) file.specialNeeds = [...specialNeeds];
  if (familyStatus?.parentsStatus) {
    const { parentsStatus, primaryGuardian, notes } = familyStatus;
    file.familyStatus = {
      parentsStatus,
      ...(primaryGuardian !== undefined && { primaryGuardian }),
      ...(notes !== undefined && { notes }),
    };
  }
  return file.specialNeeds || file.familyStatus ? file : undefined;
}

export function isSchoolLinkActive(link: ClassroomSchoolLink | Missing): boolean {
  return !!link && !link.unlinkedAt;
}

export function classroomGradeYearLocked(classroom: LinkedClassroom | Missing): boolean {
  const link = classroomSchoolLinkOf(classroom);
  return isSchoolLinkActive(link) && !!link?.fromSchool?.includes("gradeYear");
}

/** The identity fields that the school keeps, and the teacher therefore cannot change. */
export function schoolLockOf(
  student: Pick<Student, "classroomId" | "schoolLink"> | Missing,
  classroom: Pick<Classroom, "id" | "schoolLink"> | Missing,
): { name: boolean; nationalCode: boolean } {
  const link = studentSchoolLinkOf(student);
  const classroomLink = classroomSchoolLinkOf(classroom);
  const isLocked =
    isSchoolLinkActive(classroomLink) &&
    student?.classroomId === classroom?.id &&
    link?.organizationId === classroomLink?.organizationId &&
    !link?.departed;
  const holds = (field: "name" | "nationalCode") => isLocked && !!link?.fromSchool?.includes(field);
  return { name: holds("name"), nationalCode: holds("nationalCode") };
}

/** The school's timetable as it was last applied to the classroom. */
export function scheduleBaseOf(link: ClassroomSchoolLink | Missing): ScheduleCell[] {
  return decodeScheduleCells(link?.scheduleBase);
}

export function withClassroomSchoolLink<T extends LinkedClassroom>(
  classroom: T,
  link: ClassroomSchoolLink,
): T {
  return { ...classroom, schoolLink: classroomSchoolLinkOf({ schoolLink: link }) ?? { ...link } };
}

export function withStudentSchoolLink<T extends LinkedStudent>(student: T, link: StudentSchoolLink): T {
  return { ...student, schoolLink: studentSchoolLinkOf({ schoolLink: link }) ?? { ...link } };
}

export function withScheduleBase<T extends LinkedClassroom>(classroom: T, cells: readonly ScheduleCell[]): T {
  const link = classroomSchoolLinkOf(classroom);
  if (!link) return classroom;
  return withClassroomSchoolLink(classroom, { ...link, scheduleBase: encodeScheduleCells(cells) });
}

/** Cuts the link at the given time; without a time it holds again. */
export function withUnlinkedAt<T extends LinkedClassroom>(classroom: T, unlinkedAt?: string | null): T {
  const link = classroomSchoolLinkOf(classroom);
  if (!link) return classroom;
  return withClassroomSchoolLink(classroom, { ...link, unlinkedAt: unlinkedAt ?? undefined });
}

export function withSchoolFile<T extends Pick<Student, "schoolFile">>(
  student: T,
  file: SchoolFile | Missing,
): T {
  const copy = { ...student };
  const schoolFile = schoolFileOf({ schoolFile: file ?? undefined });
  if (schoolFile) copy.schoolFile = schoolFile;
  else delete copy.schoolFile;
  return copy;
}

function readExtraPhones(value: unknown): ExtraPhone[] {
  if (!Array.isArray(value)) return [];
  const phones = value.flatMap((phone) => {
    if (!isRecord(phone) || !isPhoneOwner(phone.owner)) return [];
    const number = trimmedText(phone.number);
    return number ? [{ owner: phone.owner, number }] : [];
  });
  return phones.slice(0, MAX_EXTRA_PHONES);
}

function isPhoneOwner(value: unknown): value is PhoneOwner {
  return value === "father" || value === "mother" || value === "student";
}

function listHolds(list: unknown, value: string): boolean {
  return Array.isArray(list) && list.includes(value);
}
