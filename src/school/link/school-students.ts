import { db } from "@/store/core/db";
import type { FamilyStatus, SchoolFile, SpecialNeed, Student } from "@/store/core/records";
import { repositories } from "@/store/repositories/repositories";
import type { StudentInput } from "@/store/repositories/student-repository";
import { deletedSchoolStudentsOf, schoolContactFrom, schoolFileOf } from "@/store/rules/school-link";
import { personIdOf } from "@/store/rules/student-identity";
import { isNonEmptyText, isRecord, trimmedText } from "@/store/rules/untrusted";
import { movedStudentId } from "./school-moves";

/** A student as the school's list or its feed has her; nobody has checked the fields. */
export type SchoolStudent = { id: string } & { [field: string]: unknown };

/** Empty texts where the school says nothing. */
export function schoolIdentityOf({ firstName, lastName, nationalCode }: SchoolStudent) {
  return {
    firstName: trimmedText(firstName),
    lastName: trimmedText(lastName),
    nationalCode: trimmedText(nationalCode),
  };
}

export function studentDtoFromSchool(
  student: SchoolStudent,
  classroomId: string,
  personId?: string,
): StudentInput {
  const { nationalCode, ...name } = schoolIdentityOf(student);
  return {
    classroomId,
    ...name,
    ...(nationalCode && { nationalCode }),
    ...schoolContactFrom(student),
    ...(personId && { personId }),
  };
}

/** Only a school that sends these files for all its students has a say in them. */
export function schoolFileFrom(student: SchoolStudent, seals: boolean): SchoolFile | undefined {
  const { specialNeeds, familyStatus } = student;
  if (!seals) return undefined;
  return schoolFileOf({
    schoolFile: {
      ...(Array.isArray(specialNeeds) && { specialNeeds: specialNeeds.filter(isSpecialNeed) }),
      ...(isFamilyStatus(familyStatus) && { familyStatus }),
    },
  });
}

/**
 * Adds the student whom the school lists, once: what the teacher has deleted from this classroom stays away. Null when
 * nothing was added. Belongs in a transaction over classrooms and students.
 */
export async function addSchoolStudent(
  student: SchoolStudent,
  place: { organizationId: string; classroomId: string; sealsSchoolFile: boolean; personId?: string },
): Promise<Student | null> {
  const { organizationId, classroomId, sealsSchoolFile } = place;
  const { firstName, lastName, nationalCode } = schoolIdentityOf(student);
  if (!firstName && !lastName) return null;
  const deletedFrom = (await repositories.classroom.getAll()).filter((classroom) =>
    deletedSchoolStudentsOf(classroom).includes(student.id),
  );
  if (deletedFrom.some(({ id }) => id === classroomId)) return null;
  // Her row of another classroom keeps its id, and with it its history. A deleted one may be missing on this device.
  const stored = await db.students.get(student.id);
  const elsewhere = stored?.classroomId === classroomId ? undefined : stored;
  const id =
    elsewhere || (!stored && deletedFrom.length)
      ? movedStudentId({ orgStudentId: student.id, toClassroomId: classroomId })
      : student.id;
  const known = place.personId && (await personKnownAs(place.personId));
  const { student: row, created } = await repositories.student.createFromSchool(
    id,
    studentDtoFromSchool(student, classroomId, known ?? personIdOf(elsewhere) ?? student.id),
    {
      organizationId,
      orgStudentId: student.id,
      fromSchool: nationalCode ? ["name", "nationalCode"] : ["name"],
      schoolContact: schoolContactFrom(student),
    },
    schoolFileFrom(student, sealsSchoolFile),
  );
  return created ? row : null;
}

/** Who a person of the server's is here: of a row that it didn't have yet when a class was joined, it knows only the id. */
export async function personKnownAs(id: string): Promise<string> {
  return personIdOf(await db.students.get(id)) ?? id;
}

function isSpecialNeed(value: unknown): value is SpecialNeed {
  return isNonEmptyText(value);
}

function isFamilyStatus(value: unknown): value is FamilyStatus {
  return isRecord(value) && isNonEmptyText(value.parentsStatus);
}
