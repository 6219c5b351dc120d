import type { ReactNode } from "react";

export interface BehaviorSheetProps {
  open: boolean;
  onClose: () => void;
}

/** Behaviour points for the active classroom. Its host keeps it mounted while closed. Draws nothing yet. */
export function BehaviorSheet(_props: BehaviorSheetProps): ReactNode {
  return null;
}
