import type { ReactNode } from "react";
import type { PendingClassroomSwitch } from "./use-classroom-switch";

export interface ClassroomSwitchConfirmProps {
  pending: PendingClassroomSwitch;
  isSwitching: boolean;
  onStay: () => void;
  onSwitch: () => void;
}

/** Asks whether unsaved work may be abandoned. Draws nothing yet. */
export function ClassroomSwitchConfirm(_props: ClassroomSwitchConfirmProps): ReactNode {
  return null;
}
