import type { ReactNode } from "react";

export interface ReloginSheetProps {
  open: boolean;
  onClose: () => void;
  /** Unsent changes. */
  queued?: number;
}

/** Signs this device in again. Draws nothing yet: while synchronisation is off no device is ever signed out. */
export function ReloginSheet(_props: ReloginSheetProps): ReactNode {
  return null;
}
