import type { Ref } from "react";
import { cn } from "@/shell/controls/cn";
import { AttendanceStudentRow } from "./attendance-student-row";
import type { useMarks } from "./use-today-attendance";

interface AttendanceListProps {
  attendance: ReturnType<typeof useMarks>;
  onOpenAbsence: (studentId: string) => void;
  className: string;
  ref?: Ref<HTMLUListElement>;
}

export function AttendanceList({ attendance, onOpenAbsence, className, ref }: AttendanceListProps) {
  return (
    <ul ref={ref} className={cn("rows [--rule-start:56px]", className)}>
      {attendance.states.map((state, index) => (
        <AttendanceStudentRow
          key={state.student.id}
          state={state}
          displayNumber={String(index + 1)}
          onToggle={attendance.toggleStatus}
          onOpenAbsence={onOpenAbsence}
        />
      ))}
    </ul>
  );
}
