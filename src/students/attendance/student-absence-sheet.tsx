import { useSyncExternalStore } from "react";
import { fullNameOf } from "@/store/rules/student-names";
import { AbsenceReasonSheet } from "./absence-reason-sheet";
import type { AttendanceDay } from "./attendance-day";

interface StudentAbsenceSheetProps {
  day: AttendanceDay;
  /** Whose absence is asked about; the sheet is closed without one. */
  studentId: string | undefined;
  onClose: () => void;
}

export function StudentAbsenceSheet({ day, studentId, onClose }: StudentAbsenceSheetProps) {
  const state = useSyncExternalStore(day.subscribe, () =>
    day.getSnapshot().states.find(({ student }) => student.id === studentId),
  );
  return (
    <AbsenceReasonSheet
      open={state !== undefined}
      onClose={onClose}
      studentName={state ? fullNameOf(state.student) : ""}
      excused={state?.excused}
      description={state?.description}
      onSave={(details) => state && day.updateAbsence(state.student.id, details)}
    />
  );
}
