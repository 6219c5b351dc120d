import { cn } from "@/shell/controls/cn";
import { AttendanceStudentRow } from "./attendance-student-row";
import type { useTodayAttendance } from "./use-today-attendance";

interface AttendanceListProps {
  attendance: ReturnType<typeof useTodayAttendance>;
  onOpenAbsence: (studentId: string) => void;
  className: string;
}

export function AttendanceList({ attendance, onOpenAbsence, className }: AttendanceListProps) {
  return (
    <ul className={cn("rows [--rule-start:56px]", className)}>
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
