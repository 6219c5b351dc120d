import type { ReactNode } from "react";
import type { TeacherWeek } from "@/timetable/model/teacher-week";

export interface TeacherWeekPdfSheetProps {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  week: TeacherWeek;
}

/** Makes a printable file of the week across all classrooms. Draws nothing yet. */
export function TeacherWeekPdfSheet(_props: TeacherWeekPdfSheetProps): ReactNode {
  return null;
}
