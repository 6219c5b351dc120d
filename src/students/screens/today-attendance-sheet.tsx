import type { ReactNode } from "react";

export interface TodayAttendanceSheetProps {
  open: boolean;
  onClose: () => void;
  /** Asks to be shown again after the sheet for an absence's reason, which takes its place. */
  onOpen: () => void;
}

/** Today's attendance over the home page. Its host keeps it mounted while closed, for it holds unsaved marks. Draws nothing yet. */
export function TodayAttendanceSheet(_props: TodayAttendanceSheetProps): ReactNode {
  return null;
}
