import { db } from "@/store/core/db";
import { createBaseEntity, isLive } from "@/store/core/ids";
import type { Classroom, ClassroomSchoolLink } from "@/store/core/records";
import { addStamped, assertNoLocalOnlyFields, writeLocalFields } from "@/store/core/stamped-writes";
import {
  currentClassroomsOf,
  mySubjectIdsOf,
  withArchivedAt,
  withoutArchivedAt,
} from "@/store/rules/classrooms";
import {
  deletedSchoolStudentsOf,
  studentSchoolLinkOf,
  withClassroomSchoolLink,
} from "@/store/rules/school-link";
import { SchoolWriteViolation } from "@/store/rules/school-write-guard";
import type { Patch } from "./base-repository";
import { RosterRepository } from "./roster-repository";

export type ClassroomInput = Pick<
  Classroom,
  "name" | "grade" | "academicYear" | "yearStart" | "rotationAnchor" | "branch" | "mySubjectIds"
>;

export class DexieClassroomRepository extends RosterRepository<Classroom> {
  constructor() {
    super(db.classrooms, "Classroom");
  }

  create(input: ClassroomInput): Promise<Classroom> {
    return addStamped(this.table, { ...createBaseEntity(), ...fieldsOf(input), isActive: true });
  }

  async createFromSchool(
    id: string,
    input: Omit<ClassroomInput, "rotationAnchor">,
    link: ClassroomSchoolLink,
  ): Promise<{ classroom: Classroom; created: boolean }> {
    const classroom = { ...createBaseEntity(), ...fieldsOf(input), id, isActive: false };
    const { row, created } = await this.addOnce(withClassroomSchoolLink<Classroom>(classroom, link));
    return { classroom: row, created };
  }

  async createForNewYear(
    id: string,
    { promotedFrom, ...input }: Omit<ClassroomInput, "mySubjectIds"> & { promotedFrom: string },
  ): Promise<{ classroom: Classroom; created: boolean }> {
    const classroom = { ...createBaseEntity(), ...fieldsOf(input), id, isActive: false, promotedFrom };
    const { row, created } = await this.addOrRevive(classroom);
    return { classroom: row, created };
  }

  override async update({ id, ...changes }: Patch<Classroom>): Promise<Classroom> {
    assertNoLocalOnlyFields(this.table.name, changes);
    return this.updateLive(id, (row) => withoutEmptySubjects({ ...row, ...changes }));
  }

  /** The school may choose the teacher's subjects only while the teacher has not. */
  writeSchoolLink(id: string, transform: (copy: Classroom) => Classroom): Promise<Classroom | null> {
    return this.changeForSchool(
      id,
      (copy) => withoutEmptySubjects(transform(copy)),
      (row, changedFields) => {
        if (changedFields.includes("mySubjectIds") && mySubjectIdsOf(row)) {
          throw new SchoolWriteViolation(this.table.name, ["mySubjectIds (پر بود)"]);
        }
      },
    );
  }

  /** Lists the deleted students of a school's class, so that the school's changes don't bring them back on any device. */
  listDeletedStudents(id: string): Promise<Classroom | null> {
    return db.transaction("rw", this.table, db.students, async () => {
      const rows = await db.students.where("classroomId").equals(id).toArray();
      const deleted = rows.flatMap((row) =>
        isLive(row) ? [] : (studentSchoolLinkOf(row)?.orgStudentId ?? []),
      );
      return this.changeIfLive(id, (row) => {
        const listed = deletedSchoolStudentsOf(row);
        const all = [...new Set([...listed, ...deleted])];
        return all.length > listed.length ? { ...row, deletedSchoolStudents: all } : row;
      });
    });
  }

  /** `refreshArchiveLock` has to follow once the change is committed. */
  archive(id: string, time: string): Promise<Classroom> {
    return this.changeExisting(id, (row) => (isArchived(row) ? row : withArchivedAt(row, time)));
  }

  /** `refreshArchiveLock` has to follow once the change is committed. */
  unarchive(id: string): Promise<Classroom> {
    return this.changeExisting(id, (row) => (isArchived(row) ? withoutArchivedAt(row) : row));
  }

  private async changeExisting(id: string, change: (row: Classroom) => Classroom): Promise<Classroom> {
    const classroom = await this.changeIfLive(id, change);
    if (!classroom) throw new Error(this.notFoundMessage(id));
    return classroom;
  }

  setLocalFields(id: string, fields: Pick<Classroom, "isActive">): Promise<void> {
    return writeLocalFields(this.table, this.table.name, id, fields);
  }

  /**
   * By what the odd weeks of the teacher's other current classrooms go. One that begins to alternate takes it over: she
   * has only one odd week.
   */
  async getSharedAnchor(except: readonly (string | undefined)[] = []): Promise<string | undefined> {
    const others = currentClassroomsOf(await this.getAll()).filter(({ id }) => !except.includes(id));
    return others.find(({ rotationAnchor }) => rotationAnchor)?.rotationAnchor;
  }

  async getActive(): Promise<Classroom | null> {
    const classrooms = await this.getAll();
    return classrooms.find((classroom) => classroom.isActive === true) ?? null;
  }
}

function fieldsOf({
  name,
  grade,
  academicYear,
  yearStart,
  rotationAnchor,
  branch,
  mySubjectIds,
}: ClassroomInput) {
  return {
    name,
    grade,
    academicYear,
    yearStart,
    rotationAnchor: rotationAnchor || undefined,
    branch: branch || undefined,
    mySubjectIds: mySubjectIds?.length ? [...mySubjectIds] : undefined,
  };
}

/** No subjects means all of them, so an empty list is never stored. */
function withoutEmptySubjects(classroom: Classroom): Classroom {
  return { ...classroom, mySubjectIds: mySubjectIdsOf(classroom) };
}

function isArchived(classroom: Classroom): boolean {
  return "archivedAt" in classroom;
}
