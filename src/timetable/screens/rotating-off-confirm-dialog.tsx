import type { ReactNode } from "react";

export interface RotatingOffConfirmDialogProps {
  open: boolean;
  message: string;
  isSaving: boolean;
  onConfirm: () => void;
  onCancel: () => void;
}

/** Asks before a week that holds lessons is dropped. Draws nothing yet. */
export function RotatingOffConfirmDialog(_props: RotatingOffConfirmDialogProps): ReactNode {
  return null;
}
