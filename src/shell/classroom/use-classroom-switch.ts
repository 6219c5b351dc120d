import { useState } from "react";
import { useWrite } from "@/shell/use-write";
import type { Classroom } from "@/store/core/records";
import { buildPendingWorkWarning } from "./pending-work";
import { forgetKeptWork, getUnfinishedWork } from "./unfinished-work";
import { useActiveClassroom } from "./use-active-classroom";

export interface PendingClassroomSwitch {
  target: Classroom;
  /** Names the unsaved work that the switch would abandon. */
  warning: string;
}

export interface ClassroomSwitch {
  activeClassroom: Classroom | undefined;
  classrooms: readonly Classroom[];
  canSwitch: boolean;
  /** Set while a switch waits for the teacher's confirmation. */
  confirming: PendingClassroomSwitch | undefined;
  /** Meanwhile another switch does nothing. Buttons say so by "aria-disabled": "disabled" would take the focus away. */
  isSwitching: boolean;
  error: string | undefined;
  /** `onSame` runs when the target is already the active classroom. */
  requestSwitch(target: Classroom, onSame?: () => void): Promise<void>;
  confirmSwitch(target: Classroom): Promise<void>;
  cancelSwitch(): void;
  clearError(): void;
}

/** Switches the classroom, asking first while there is unsaved work. A failure ends in `error` and never throws. */
export function useClassroomSwitch(): ClassroomSwitch {
  const { classroom: activeClassroom, classrooms, canSwitch, switchTo } = useActiveClassroom();
  const [confirming, setConfirming] = useState<PendingClassroomSwitch>();
  const { isBusy, error, run, clearError } = useWrite();

  async function confirmSwitch(target: Classroom): Promise<void> {
    const hasSwitched = await run(
      () => switchTo(target.id).finally(() => setConfirming(undefined)),
      () => "تعویض کلاس ناموفق بود — دوباره تلاش کن",
    );
    if (hasSwitched) forgetKeptWork();
  }

  async function requestSwitch(target: Classroom, onSame?: () => void): Promise<void> {
    if (target.id === activeClassroom?.id) return onSame?.();
    const warning = buildPendingWorkWarning(getUnfinishedWork());
    if (warning === null) await confirmSwitch(target);
    else setConfirming({ target, warning });
  }

  return {
    activeClassroom,
    classrooms,
    canSwitch,
    confirming,
    isSwitching: isBusy,
    error,
    requestSwitch,
    confirmSwitch,
    cancelSwitch: () => setConfirming(undefined),
    clearError,
  };
}
