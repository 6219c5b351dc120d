import type { ClassroomSchoolLink } from "@/store/core/records";

/** A classroom linked to a school and still in its hands. */
export const SCHOOL_LINK: ClassroomSchoolLink = {
  organizationId: "school",
  organizationName: "دبستان شاهد",
  orgClassroomId: "school-classroom",
  assignmentId: "assignment",
  linkId: "link",
  kind: "homeroom",
  linkedAt: "2026-10-01T06:00:00.000Z",
};
