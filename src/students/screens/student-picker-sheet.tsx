import type { ReactNode } from "react";

export interface StudentPickerSheetProps {
  open: boolean;
  title?: string;
  onClose: () => void;
  /** The caller closes the sheet. */
  onSelect: (studentId: string, studentName: string) => void;
}

/** Picks one student of the active classroom. Draws nothing yet. */
export function StudentPickerSheet(_props: StudentPickerSheetProps): ReactNode {
  return null;
}
