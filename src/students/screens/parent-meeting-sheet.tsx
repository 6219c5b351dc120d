import type { ReactNode } from "react";

export interface ParentMeetingSheetProps {
  open: boolean;
  /** Chosen from the start; the meeting then belongs to this student's classroom. */
  presetStudentId?: string;
  onClose: () => void;
  onSaved?: () => void;
}

/** Records one meeting with parents. Draws nothing yet. */
export function ParentMeetingSheet(_props: ParentMeetingSheetProps): ReactNode {
  return null;
}
