import { db } from "@/store/core/db";
import { createBaseEntity } from "@/store/core/ids";
import type { BaseEntity, SchoolFile, Student, StudentSchoolLink } from "@/store/core/records";
import { addStamped, bulkAddStamped, type RecordFields } from "@/store/core/stamped-writes";
import { withSchoolFile, withStudentSchoolLink } from "@/store/rules/school-link";
import { isNationalCodeCopy } from "@/store/rules/student-identity";
import { sortStudentsByName } from "@/store/rules/student-names";
import { liveRows, type Patch } from "./base-repository";
import { RosterRepository } from "./roster-repository";

export type StudentInput = Omit<
  RecordFields<Student>,
  "personId" | "isActive" | "schoolLink" | "schoolFile"
> & { personId?: string };

export class DexieStudentRepository extends RosterRepository<Student> {
  constructor() {
    super(db.students, "Student");
  }

  create(input: StudentInput): Promise<Student> {
    return addStamped(this.table, buildStudent(createBaseEntity(), input));
  }

  createMany(inputs: readonly StudentInput[]): Promise<Student[]> {
    return bulkAddStamped(
      this.table,
      inputs.map((input) => buildStudent(createBaseEntity(), input)),
    );
  }

  async createFromSchool(
    id: string,
    input: StudentInput,
    link: StudentSchoolLink,
    file?: SchoolFile | null,
  ): Promise<{ student: Student; created: boolean }> {
    const student = buildStudent({ ...createBaseEntity(), id }, input);
    const { row, created } = await this.addOnce(withSchoolFile(withStudentSchoolLink(student, link), file));
    return { student: row, created };
  }

  createManyForNewYear(
    entries: readonly { id: string; input: StudentInput }[],
  ): Promise<{ created: number; existing: number }> {
    return db.transaction("rw", this.table, async () => {
      const counts = { created: 0, existing: 0 };
      for (const { id, input } of entries) {
        const { created } = await this.addOrRevive(buildStudent({ ...createBaseEntity(), id }, input));
        counts[created ? "created" : "existing"]++;
      }
      return counts;
    });
  }

  writeSchoolFields(id: string, transform: (copy: Student) => Student): Promise<Student | null> {
    return this.changeForSchool(id, transform);
  }

  /** Takes the whole form, not a patch: a birthdate that is left out is deleted. */
  override update({ id, ...form }: Patch<Student>): Promise<Student> {
    return this.updateLive(id, (row) => {
      const next: Student = { ...row, ...form, birthdate: form.birthdate || undefined };
      if (isNationalCodeCopy(next.studentNumber, next.nationalCode)) next.studentNumber = undefined;
      next.extraPhones = form.extraPhones ? nonEmpty(form.extraPhones) : row.extraPhones;
      if ("parentPhone" in form) {
        next.parentPhoneOwner = form.parentPhone ? form.parentPhoneOwner : undefined;
      }
      return next;
    });
  }

  moveToClassroom(id: string, classroomId: string): Promise<Student | null> {
    return db.transaction("rw", this.table, async () => {
      const student = await this.getById(id);
      if (!student || student.classroomId === classroomId) return null;
      return this.updateLive(id, (row) => ({ ...row, classroomId }));
    });
  }

  async getByClassroomId(classroomId: string): Promise<Student[]> {
    return sortStudentsByName(await liveRows(this.table.where("classroomId").equals(classroomId)));
  }
}

function buildStudent(base: BaseEntity, input: StudentInput): Student {
  const { nationalCode, parentPhone, studentNumber } = input;
  return {
    ...base,
    personId: input.personId || base.id,
    classroomId: input.classroomId,
    firstName: input.firstName,
    lastName: input.lastName,
    nationalCode,
    parentName: input.parentName,
    parentPhone,
    parentPhoneOwner: parentPhone ? (input.parentPhoneOwner ?? "father") : undefined,
    extraPhones: nonEmpty(input.extraPhones),
    studentNumber: isNationalCodeCopy(studentNumber, nationalCode) ? undefined : studentNumber,
    birthdate: input.birthdate || undefined,
    isActive: true,
    specialNeeds: input.specialNeeds,
    familyStatus: input.familyStatus,
  };
}

function nonEmpty<T>(list: readonly T[] | undefined): T[] | undefined {
  return list?.length ? [...list] : undefined;
}
