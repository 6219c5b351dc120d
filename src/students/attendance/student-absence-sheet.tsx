import { fullNameOf } from "@/store/rules/student-names";
import { AbsenceReasonSheet } from "./absence-reason-sheet";
import type { useTodayAttendance } from "./use-today-attendance";

interface StudentAbsenceSheetProps {
  attendance: ReturnType<typeof useTodayAttendance>;
  /** Whose absence is asked about; the sheet is closed without one. */
  studentId: string | undefined;
  onClose: () => void;
}

export function StudentAbsenceSheet({ attendance, studentId, onClose }: StudentAbsenceSheetProps) {
  const state = attendance.states.find(({ student }) => student.id === studentId);
  return (
    <AbsenceReasonSheet
      open={state !== undefined}
      onClose={onClose}
      studentName={state ? fullNameOf(state.student) : ""}
      excused={state?.excused}
      description={state?.description}
      onSave={(details) => state && attendance.updateAbsence(state.student.id, details)}
    />
  );
}
