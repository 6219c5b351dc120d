import { useEffect, useSyncExternalStore } from "react";
import {
  type ActiveClassroomSnapshot,
  ensureActiveClassroomHydrated,
  getActiveClassroomServerSnapshot,
  getActiveClassroomSnapshot,
  getClassroomSwitchGeneration,
  shouldShowClassroomSwitcher,
  subscribeActiveClassroom,
  switchActiveClassroom,
} from "./active-classroom";

interface ActiveClassroom extends Omit<ActiveClassroomSnapshot, "activeClassroomId"> {
  /** Whether the teacher is offered a choice. */
  canSwitch: boolean;
  /** Asks nothing: screens switch through `useClassroomSwitch`. */
  switchTo(id: string): Promise<void>;
}

export function useActiveClassroom(): ActiveClassroom {
  useEffect(ensureActiveClassroomHydrated, []);
  const { classroom, classrooms, isHydrated } = useSyncExternalStore(
    subscribeActiveClassroom,
    getActiveClassroomSnapshot,
    getActiveClassroomServerSnapshot,
  );
  return {
    classroom,
    classrooms,
    isHydrated,
    canSwitch: shouldShowClassroomSwitcher(classrooms.length),
    switchTo,
  };
}

async function switchTo(id: string): Promise<void> {
  if (id !== getActiveClassroomSnapshot().activeClassroomId) await switchActiveClassroom(id);
}

/** The key of everything that shows the active classroom: another one means another screen. */
export function useClassroomScopeKey(): number {
  return useSyncExternalStore(subscribeActiveClassroom, getClassroomSwitchGeneration, () => 0);
}
