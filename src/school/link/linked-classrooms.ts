import { db } from "@/store/core/db";
import { isLive } from "@/store/core/ids";
import type { Classroom, ClassroomSchoolLink } from "@/store/core/records";
import { repositories } from "@/store/repositories/repositories";
import { archivedAtOf } from "@/store/rules/classrooms";
import { classroomSchoolLinkOf, isSchoolLinkActive } from "@/store/rules/school-link";

export interface LinkedClassroom {
  classroom: Classroom;
  link: ClassroomSchoolLink;
}

/** The current classrooms with a link to a school, also one that was cut. */
export async function linkedClassrooms(): Promise<LinkedClassroom[]> {
  return (await repositories.classroom.getAll()).flatMap((classroom) => {
    const link = archivedAtOf(classroom) ? undefined : classroomSchoolLinkOf(classroom);
    return link ? { classroom, link } : [];
  });
}

/** The classroom that was to take the school's class is closed by now, or another window was quicker. */
export async function isOvertaken(offerId: string, classroomId: string): Promise<boolean> {
  const own = await db.classrooms.get(classroomId);
  if (own && (!isLive(own) || archivedAtOf(own))) return true;
  return (await linkedClassrooms()).some(
    ({ classroom, link }) =>
      isSchoolLinkActive(link) && (classroom.id === classroomId || link.assignmentId === offerId),
  );
}
