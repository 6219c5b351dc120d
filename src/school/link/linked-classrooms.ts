import type { Classroom, ClassroomSchoolLink } from "@/store/core/records";
import { repositories } from "@/store/repositories/repositories";
import { archivedAtOf } from "@/store/rules/classrooms";
import { classroomSchoolLinkOf } from "@/store/rules/school-link";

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
