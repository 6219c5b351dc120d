import { useEffect, useEffectEvent, useSyncExternalStore } from "react";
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
  // Until it is closed the page keeps its day, also over night: a student who has gone must not leave it open.
  const close = useEffectEvent(onClose);
  const isGone = studentId !== undefined && !state;
  useEffect(() => {
    if (isGone) close();
  }, [isGone]);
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
