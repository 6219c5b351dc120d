import type { Classroom } from "@/store/core/records";
import { useActiveClassroom } from "./use-active-classroom";

export interface PendingClassroomSwitch {
  target: Classroom;
  /** Names the unsaved work that the switch would abandon. */
  warning: string;
}

export interface ClassroomSwitch {
  activeClassroom: Classroom | undefined;
  classrooms: Classroom[];
  canSwitch: boolean;
  /** Set while a switch waits for the teacher's confirmation. */
  confirming: PendingClassroomSwitch | undefined;
  isSwitching: boolean;
  error: string | undefined;
  /** `onSame` runs when the target is already the active classroom. */
  requestSwitch(target: Classroom, onSame?: () => void): Promise<void>;
  confirmSwitch(target: Classroom): Promise<void>;
  cancelSwitch(): void;
  clearError(): void;
}

/** Switches the classroom, asking first while there is unsaved work. It can't ask yet, so no switch is offered. */
export function useClassroomSwitch(): ClassroomSwitch {
  const { classroom, classrooms } = useActiveClassroom();
  const refuse = async () => {
    throw new Error("The classroom can't be switched yet.");
  };
  return {
    activeClassroom: classroom,
    classrooms,
    canSwitch: false,
    confirming: undefined,
    isSwitching: false,
    error: undefined,
    requestSwitch: refuse,
    confirmSwitch: refuse,
    cancelSwitch() {},
    clearError() {},
  };
}
