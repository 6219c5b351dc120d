import type { Classroom, Student, StudentSchoolLink } from "@/store/core/records";
import { classroomSchoolLinkOf, isSchoolLinkActive, studentSchoolLinkOf } from "@/store/rules/school-link";

/** How a student has left the classroom as the school keeps it. */
export const DEPARTURE_TEXT: Readonly<Record<NonNullable<StudentSchoolLink["departed"]>, string>> = {
  left: "در فهرست مدرسه نیست",
  moved: "به کلاس دیگری از مدرسه رفت",
};

/** What stands under the name of a student whom the school doesn't list in this classroom. */
export function studentSchoolBadge(
  student: Pick<Student, "schoolLink">,
  classroom: Pick<Classroom, "schoolLink"> | undefined,
): string | undefined {
  const school = classroomSchoolLinkOf(classroom);
  if (!isSchoolLinkActive(school)) return undefined;
  const link = studentSchoolLinkOf(student);
  if (link?.organizationId !== school?.organizationId) return DEPARTURE_TEXT.left;
  return link?.departed && DEPARTURE_TEXT[link.departed];
}
