import type { ReactNode } from "react";
import type { ScheduleDayView } from "@/timetable/model/combined-week";

export interface SchedulePdfSheetProps {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  /** The five days as they are stored, not the combined week. */
  days: readonly ScheduleDayView[];
}

/** Makes a printable file of the active classroom's week. Draws nothing yet. */
export function SchedulePdfSheet(_props: SchedulePdfSheetProps): ReactNode {
  return null;
}
