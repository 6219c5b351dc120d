import { getActiveClassroom, registerClassroomScopedCache } from "@/shell/classroom/active-classroom";
import { repositories } from "@/store/repositories/repositories";
import { isSecondaryGrade } from "@/store/rules/grades";

/** Whether the active classroom's grade has its list of topics on the device, and if not, why. */
export type SyllabusStatus = "idle" | "loading" | "present" | "unpublished" | "unavailable";

let status: SyllabusStatus = "idle";
let running: Promise<SyllabusStatus> | undefined;
/** Another one for each classroom: what was asked for the one before is no answer for this one. */
let generation = 0;
const listeners = new Set<() => void>();

export const syllabusStatusStore = {
  /** Looks again, unless the server has been asked before in vain: then only `force` asks it once more. */
  ensure(force = false): Promise<SyllabusStatus> {
    if (running) return running;
    if (!force && (status === "unavailable" || status === "unpublished")) return Promise.resolve(status);
    const started = generation;
    running = fetchSyllabusStatus()
      .catch(() => "unavailable" as const)
      .then((result) => {
        if (started !== generation) return status;
        running = undefined;
        publish(result);
        return result;
      });
    return running;
  },

  subscribe(listener: () => void): () => void {
    listeners.add(listener);
    return () => {
      listeners.delete(listener);
    };
  },

  getStatus: () => status,
};

function publish(next: SyllabusStatus): void {
  if (next === status) return;
  status = next;
  for (const listener of listeners) listener();
}

registerClassroomScopedCache(() => {
  generation++;
  running = undefined;
  publish("idle");
});

async function fetchSyllabusStatus(): Promise<SyllabusStatus> {
  const classroom = await getActiveClassroom();
  if (!classroom) return "idle";
  if (isSecondaryGrade(classroom.grade)) return "unpublished";
  return (await repositories.lessonContent.hasGrade(classroom.grade)) ? "present" : "unavailable";
}
