import { createListeners } from "@/platform/listeners";
import {
  getActiveClassroom,
  getActiveClassroomSnapshot,
  registerClassroomScopedCache,
} from "@/shell/classroom/active-classroom";
import { repositories } from "@/store/repositories/repositories";
import { isSecondaryGrade } from "@/store/rules/grades";

/** Whether the active classroom's grade has its list of topics on the device, and if not, why. */
export type SyllabusStatus = "idle" | "loading" | "present" | "unpublished" | "unavailable";

let status: SyllabusStatus = "idle";
let running: Promise<SyllabusStatus> | undefined;
/** Another one for each classroom: what was asked for the one before is no answer for this one. */
let generation = 0;
/** What was answered holds for one grade, which the teacher may correct. */
let askedGrade: number | undefined;
const listeners = createListeners();

export const syllabusStatusStore = {
  /** Looks again, unless the server has been asked before in vain: then only `force` asks it once more. */
  ensure(force = false): Promise<SyllabusStatus> {
    if (running) return running;
    const grade = getActiveClassroomSnapshot().classroom?.grade;
    const isAnswered = grade === askedGrade && (status === "unavailable" || status === "unpublished");
    if (!force && isAnswered) return Promise.resolve(status);
    askedGrade = grade;
    const started = generation;
    const tell = (next: SyllabusStatus) => started === generation && publish(next);
    running = fetchSyllabusStatus(tell)
      .catch(() => "unavailable" as const)
      .then((result) => {
        if (started === generation) running = undefined;
        tell(result);
        return status;
      });
    return running;
  },

  /** For a page that doesn't show the topics: where they can't be had, the next page asks for itself. */
  async prepare(): Promise<void> {
    if ((await syllabusStatusStore.ensure()) === "unavailable") publish("idle");
  },

  subscribe: listeners.add,

  getStatus: () => status,
};

function publish(next: SyllabusStatus): void {
  if (next === status) return;
  status = next;
  listeners.tell();
}

registerClassroomScopedCache(() => {
  generation++;
  running = undefined;
  publish("idle");
});

async function fetchSyllabusStatus(tell: (status: "loading") => void): Promise<SyllabusStatus> {
  const grade = (await getActiveClassroom())?.grade;
  if (!grade) return "idle";
  if (isSecondaryGrade(grade)) return "unpublished";
  const hasTopics = () => repositories.lessonContent.hasSyllabus(grade);
  if (await hasTopics()) return "present";
  tell("loading");
  const { contentSyncService } = await import("./content-sync-service");
  const manifest = await contentSyncService.getManifest(grade);
  if (!manifest) return "unavailable";
  if (!manifest.index) return "unpublished";
  await contentSyncService.applyIndex(manifest.index.url, manifest.index.checksum, grade);
  return (await hasTopics()) ? "present" : "unpublished";
}
