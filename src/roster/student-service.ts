import { db } from "@/store/core/db";
import type { Student, StudentNote } from "@/store/core/records";
import { TeacherError } from "@/store/core/teacher-error";
import { repositories } from "@/store/repositories/repositories";
import type { StudentInput } from "@/store/repositories/student-repository";
import { toLatinDigits } from "@/store/rules/digits";
import { schoolLockOf } from "@/store/rules/school-link";
import { fullNameOf, normalizeStudentName } from "@/store/rules/student-names";

export interface StudentProfile {
  student: Student;
  notes: StudentNote[];
  positiveCount: number;
  negativeCount: number;
  /** Positive points minus negative ones. */
  score: number;
}

/** What a form holds; the school's own fields of a student are never part of it. */
type StudentPatch = Partial<Omit<StudentInput, "classroomId" | "personId">>;

export const studentService = {
  /** In the order of names, inactive ones included. */
  getStudents(classroomId: string): Promise<Student[]> {
    return repositories.student.getByClassroomId(classroomId);
  },

  /** By a part of the name, also where a spreadsheet has left Arabic letters in it, or of any of the numbers. */
  filterStudents(students: Student[], query: string): Student[] {
    const wanted = normalizeStudentName(toLatinDigits(query)).toLowerCase();
    if (!wanted) return students;
    return students.filter(
      (student) =>
        normalizeStudentName(fullNameOf(student)).toLowerCase().includes(wanted) ||
        numbersOf(student).some((number) => toLatinDigits(String(number ?? "")).includes(wanted)),
    );
  },

  getById(id: string): Promise<Student | null> {
    return repositories.student.getById(id);
  },

  createStudent(fields: StudentInput): Promise<Student> {
    return repositories.student.create(fields);
  },

  /** Takes the whole form. What the school holds of a linked student stays as it is stored. */
  updateStudent(id: string, form: StudentPatch): Promise<void> {
    return db.transaction("rw", db.students, db.classrooms, async () => {
      const stored = await repositories.student.getById(id);
      const classroom = stored && (await repositories.classroom.getById(stored.classroomId));
      const lock = schoolLockOf(stored, classroom);
      await repositories.student.update({
        id,
        ...form,
        ...(stored && lock.name && { firstName: stored.firstName, lastName: stored.lastName }),
        ...(stored && lock.nationalCode && { nationalCode: stored.nationalCode }),
      });
    });
  },

  async deleteStudent(id: string): Promise<void> {
    await repositories.student.delete(id);
    await listDeleted([id]);
  },

  async deleteStudents(ids: readonly string[]): Promise<{ deleted: number; failed: number }> {
    const counts = await repositories.student.softDeleteMany(ids);
    await listDeleted(ids);
    return counts;
  },

  async getProfile(id: string): Promise<StudentProfile> {
    const student = await repositories.student.getById(id);
    if (!student) throw new TeacherError("دانش‌آموز یافت نشد");
    const notes = await repositories.studentNote.getByStudentId(id);
    const positiveCount = notes.filter(({ type }) => type === "positive").length;
    const negativeCount = notes.filter(({ type }) => type === "negative").length;
    return { student, notes, positiveCount, negativeCount, score: positiveCount - negativeCount };
  },
};

/** The students are deleted, whatever happens here: what is missing in the list comes in with the school's next changes. */
async function listDeleted(ids: readonly string[]): Promise<void> {
  try {
    const rows = await db.students.bulkGet([...ids]);
    const classroomIds = new Set(rows.flatMap((row) => (row?.schoolLink ? row.classroomId : [])));
    for (const id of classroomIds) await repositories.classroom.listDeletedStudents(id);
  } catch (error) {
    console.error("The deleted students could not be listed", error);
  }
}

function numbersOf({ studentNumber, parentPhone, nationalCode, extraPhones }: Student) {
  return [studentNumber, parentPhone, nationalCode, ...(extraPhones ?? []).map(({ number }) => number)];
}
