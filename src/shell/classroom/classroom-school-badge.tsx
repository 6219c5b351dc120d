import { Building2, Unlink } from "lucide-react";
import { cn } from "@/shell/controls/cn";
import type { Classroom } from "@/store/core/records";
import { classroomSchoolLinkOf, isSchoolLinkActive } from "@/store/rules/school-link";

/** Tells that the classroom comes from a school, or once did. */
export function ClassroomSchoolBadge({ classroom }: { classroom: Pick<Classroom, "schoolLink"> }) {
  const link = classroomSchoolLinkOf(classroom);
  if (!link) return null;
  const isActive = isSchoolLinkActive(link);
  const Icon = isActive ? Building2 : Unlink;
  const text = isActive ? `از طرف ${link.organizationName || "مدرسه"}` : "پیوند مدرسه قطع شد";
  return (
    <span title={text} className={cn("badge mt-0.5 max-w-full", isActive && "badge-info")}>
      <Icon aria-hidden className="size-3.5" />
      <span className="truncate">{text}</span>
    </span>
  );
}
