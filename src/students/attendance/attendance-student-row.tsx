import { Check, Clock, type LucideIcon, X } from "lucide-react";
import { memo, useId } from "react";
import type { AttendanceRowState } from "@/roster/attendance-service";
import { StudentAvatar } from "@/roster/student-avatar";
import { Button } from "@/shell/controls/button";
import { cn } from "@/shell/controls/cn";
import type { AttendanceStatus } from "@/store/core/records";
import { fullNameOf } from "@/store/rules/student-names";
import { absenceExcusedLabel } from "./excused-choice-buttons";

const CHIPS: Record<AttendanceStatus, { label: string; icon: LucideIcon; look: string }> = {
  present: { label: "حاضر", icon: Check, look: "border-line font-semibold text-success-foreground" },
  absent: { label: "غایب", icon: X, look: "border-transparent bg-destructive font-bold text-on-destructive" },
  late: { label: "تأخیر", icon: Clock, look: "border-transparent bg-warning font-bold text-on-warning" },
};

interface AttendanceStudentRowProps {
  state: AttendanceRowState;
  onToggle: (studentId: string) => void;
  onOpenAbsence: (studentId: string) => void;
  /** The place in the list, counted from 1. */
  displayNumber: string;
}

/** One line of the register. A press on the status leads to the next one. */
export const AttendanceStudentRow = memo(function AttendanceStudentRow({
  state: { student, status, excused },
  onToggle,
  onOpenAbsence,
  displayNumber,
}: AttendanceStudentRowProps) {
  const id = useId();
  const name = fullNameOf(student);
  const { label, icon: Icon, look } = CHIPS[status];
  return (
    <li className="flex break-inside-avoid min-h-14 items-center gap-2 py-1.5 ps-3 pe-2">
      <StudentAvatar size="sm" displayNumber={displayNumber} />
      {/* The reason goes under the name only where not even the name's longest word fits beside it. */}
      <div className="flex min-w-0 flex-1 flex-wrap items-center justify-end gap-x-2 gap-y-1 ps-1">
        <span id={`${id}-name`} className="max-w-full flex-1 break-words font-semibold leading-normal">
          {name}
        </span>
        {status === "absent" && (
          <Button
            variant="secondary"
            size="sm"
            aria-label={`علت غیبت ${name}`}
            onClick={() => onOpenAbsence(student.id)}
            className="min-w-11 px-2 font-medium text-xs"
          >
            علت{excused !== undefined && ` (${absenceExcusedLabel(excused)})`}
          </Button>
        )}
      </div>
      <button
        id={`${id}-status`}
        type="button"
        aria-labelledby={`${id}-name ${id}-status`}
        onClick={() => onToggle(student.id)}
        className={cn(
          "press inline-flex min-h-11 min-w-21.5 select-none items-center justify-center gap-1.5 rounded-md border px-2 py-1 text-sm leading-[1.4]",
          look,
        )}
      >
        <Icon aria-hidden className="size-4" />
        {label}
      </button>
    </li>
  );
});
