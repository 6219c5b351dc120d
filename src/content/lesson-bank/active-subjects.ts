import { getActiveClassroomId } from "@/shell/classroom/active-classroom";
import type { Classroom, Subject } from "@/store/core/records";
import { TeacherError } from "@/store/core/teacher-error";
import { repositories } from "@/store/repositories/repositories";
import { isSubjectOfClassroom } from "@/store/rules/subject-filters";

/** The active classroom with its subjects in their order. Both must be there for whoever shows plans. */
export async function readActiveSubjects(): Promise<{ classroom: Classroom; subjects: Subject[] }> {
  const classroomId = await getActiveClassroomId();
  if (!classroomId) throw new TeacherError("کلاس فعال یافت نشد");
  const classroom = await repositories.classroom.getById(classroomId);
  if (!classroom) throw new TeacherError("کلاس یافت نشد");
  const subjects = (await repositories.subject.getAll())
    .filter((subject) => isSubjectOfClassroom(subject, classroom))
    .sort((a, b) => a.sortOrder - b.sortOrder);
  return { classroom, subjects };
}
