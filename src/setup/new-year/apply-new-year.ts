import {
  adoptActiveClassroom,
  getActiveClassroomId,
  refreshActiveClassroomStore,
} from "@/shell/classroom/active-classroom";
import { repositories } from "@/store/repositories/repositories";
import { isSchoolManagedClassroom } from "./behind-year";
import { type NewYearChoice, NewYearError, type NewYearOutcome } from "./new-year-rules";
import { runNewYear } from "./run-new-year";

/**
 * The teacher's own new year: what comes from a school is the school's to continue. `onDone` runs before another
 * classroom becomes active, since every screen starts anew then.
 */
export async function applyNewYear(
  choices: readonly NewYearChoice[],
  onDone: (outcomes: NewYearOutcome[]) => void,
): Promise<NewYearOutcome[]> {
  for (const { classroomId, action } of choices) {
    const classroom = action !== "archiveOnly" && (await repositories.classroom.getById(classroomId));
    if (classroom && isSchoolManagedClassroom(classroom))
      throw new NewYearError(`«${classroom.name}» از طرف مدرسه است؛ سال تازه‌اش را مدرسه می‌زند`);
  }
  const activeId = await getActiveClassroomId();
  const outcomes = await runNewYear(choices);
  onDone(outcomes);
  await followOutcomes(outcomes, activeId).catch((error: unknown) =>
    console.error("The new classroom could not be made active", error),
  );
  return outcomes;
}

async function followOutcomes(outcomes: NewYearOutcome[], activeId: string | undefined): Promise<void> {
  const created = outcomes.filter(({ newClassroomId }) => newClassroomId);
  const next = created.find(({ fromClassroomId }) => fromClassroomId === activeId) ?? created[0];
  await (next?.newClassroomId ? adoptActiveClassroom(next.newClassroomId) : refreshActiveClassroomStore());
}
