import { db } from "@/store/core/db";
import { createBaseEntity } from "@/store/core/ids";
import type { StudentNote } from "@/store/core/records";
import { addStamped, type RecordFields } from "@/store/core/stamped-writes";
import { BaseDexieRepository, liveRows } from "./base-repository";
import { liveRowsOfEach } from "./live-rows-of-each";

type StudentNoteInput = RecordFields<StudentNote>;

export class DexieStudentNoteRepository extends BaseDexieRepository<StudentNote> {
  constructor() {
    super(db.studentNotes, "StudentNote");
  }

  /** Only a general note may be shared with the principal. */
  create({ studentId, title, content, type, date, forPrincipal }: StudentNoteInput): Promise<StudentNote> {
    return addStamped(this.table, {
      ...createBaseEntity(),
      studentId,
      title,
      content,
      type,
      date,
      ...(forPrincipal === true && type === "general" && { forPrincipal }),
    });
  }

  getByStudentId(studentId: string): Promise<StudentNote[]> {
    return liveRows(this.table.where("studentId").equals(studentId));
  }

  /** The notes of deleted students are left out. */
  getByClassroom(classroomId: string): Promise<StudentNote[]> {
    return db.transaction("r", this.table, db.students, async () => {
      const students = await liveRows(db.students.where("classroomId").equals(classroomId));
      return liveRowsOfEach(
        this.table,
        "studentId",
        students.map((student) => student.id),
      );
    });
  }
}
