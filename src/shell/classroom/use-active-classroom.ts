import { useLiveStore } from "@/shell/use-live-store";
import { createLiveQueryStore } from "@/store/core/live-query-store";
import type { Classroom } from "@/store/core/records";
import { adoptActiveClassroom, getActiveClassroomId, listClassrooms } from "./active-classroom";

export interface ActiveClassroom {
  classroom: Classroom | undefined;
  /** Current and archived ones. */
  classrooms: Classroom[];
  /** Until this holds nobody knows whether there is any classroom. */
  isHydrated: boolean;
  /** Whether the teacher is offered a choice. Not yet, however many classrooms there are. */
  canSwitch: boolean;
  switchTo(id: string): Promise<void>;
}

const activeClassroomStore = createLiveQueryStore({
  async fetch() {
    const [activeId, classrooms] = await Promise.all([getActiveClassroomId(), listClassrooms()]);
    return { classroom: classrooms.find(({ id }) => id === activeId), classrooms };
  },
  fallback: { classroom: undefined, classrooms: [] },
  fingerprint: JSON.stringify,
});

export function useActiveClassroom(): ActiveClassroom {
  const { data, isLoading } =
    useLiveStore<Pick<ActiveClassroom, "classroom" | "classrooms">>(activeClassroomStore);
  return { ...data, isHydrated: !isLoading, canSwitch: false, switchTo: adoptActiveClassroom };
}
