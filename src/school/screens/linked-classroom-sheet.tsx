import type { Classroom } from "@/store/core/records";
import { classroomSchoolLinkOf } from "@/store/rules/school-link";
import { SchoolRepairSheet } from "./repair/school-repair-sheet";
import { SchoolLeaveSheet } from "./school-leave-sheet";
import { SchoolShareSheet } from "./share/school-share-sheet";

export type LinkedClassroomSheetName = "repair" | "share" | "leave";

interface LinkedClassroomSheetProps {
  name: LinkedClassroomSheetName;
  classroom: Classroom;
  onClose: () => void;
}

/** What the teacher can do with a classroom that came from a school. */
export function LinkedClassroomSheet({ name, classroom, onClose }: LinkedClassroomSheetProps) {
  if (name === "repair") return <SchoolRepairSheet classroomId={classroom.id} onClose={onClose} />;
  if (name === "leave") return <SchoolLeaveSheet classroom={classroom} onClose={onClose} />;
  const link = classroomSchoolLinkOf(classroom);
  return (
    link && (
      <SchoolShareSheet
        linkId={link.linkId}
        classroomName={classroom.name}
        organizationName={link.organizationName}
        onClose={onClose}
      />
    )
  );
}
