import { namesOfClassroom } from "@/ai/names/roster-names";
import type { Student } from "@/store/core/records";
import { repositories } from "@/store/repositories/repositories";

export interface StudentContext {
  student: Student;
  /** For the request and for what is stored. */
  classroomId: string;
  /** Missing where the classroom is gone. */
  grade: number | undefined;
  /** Those of the whole class, for `shieldWithNames`. */
  names: string[];
}

/**
 * What a text about one student needs to know of her own classroom, which need not be the active one: the profile
 * opens every student. Undefined for a student who is no longer there.
 */
export async function studentContext(studentId: string): Promise<StudentContext | undefined> {
  const student = await repositories.student.getById(studentId);
  if (!student) return undefined;
  const { classroomId } = student;
  const [classroom, names] = await Promise.all([
    repositories.classroom.getById(classroomId),
    namesOfClassroom(classroomId),
  ]);
  return { student, classroomId, grade: classroom?.grade, names };
}
