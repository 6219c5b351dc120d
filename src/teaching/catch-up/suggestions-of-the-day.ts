import { z } from "zod/mini";
import { browserStorage } from "@/platform/storage";
import { isArchivedClassroom } from "@/shell/classroom/active-classroom";
import type { Classroom } from "@/store/core/records";
import { repositories } from "@/store/repositories/repositories";
import { getTodayString } from "@/store/rules/dates";
import { type MergeSuggestion, mergeSuggestion } from "./merge-suggestion";
import { remedialPlanService } from "./remedial-plan-service";

const PREFIX = "ai_remedial_merge_v2_";

const storedList = z.array(mergeSuggestion);

/** What the model said today of one subject, as far as it still holds: a pair of which a topic was taught meanwhile doesn't. */
export async function readSuggestions(
  classroom: Pick<Classroom, "id" | "grade">,
  subjectId: string,
): Promise<MergeSuggestion[] | undefined> {
  const { success, data } = storedList.safeParse(browserStorage.readJson(await keyOf(classroom, subjectId)));
  if (!success || data.some(({ mergedPlan }) => !mergedPlan.teachingSteps.length)) return undefined;
  if (!data.length) return data;
  const { id, grade } = classroom;
  const chapters = await remedialPlanService.getPendingTopicsByChapter(id, subjectId, grade);
  const openIds = new Set(chapters.flatMap(({ topics }) => topics.map((topic) => topic.id)));
  const open = data.filter(({ topicAId, topicBId }) => openIds.has(topicAId) && openIds.has(topicBId));
  return open.length ? open : undefined;
}

export async function writeSuggestions(
  classroom: Pick<Classroom, "id" | "grade">,
  subjectId: string,
  suggestions: readonly MergeSuggestion[],
): Promise<void> {
  const today = PREFIX + getTodayString();
  for (const key of browserStorage.keys()) {
    if (key.startsWith(PREFIX) && !key.startsWith(today)) browserStorage.remove(key);
  }
  browserStorage.writeJson(await keyOf(classroom, subjectId), suggestions);
}

/** Classes of one grade have the same subjects, but not the same topics behind them. */
async function keyOf({ id, grade }: Pick<Classroom, "id" | "grade">, subjectId: string): Promise<string> {
  const classrooms = await repositories.classroom.getAll();
  const hasTwin = classrooms.some(
    (other) => other.id !== id && other.grade === grade && !isArchivedClassroom(other),
  );
  return `${PREFIX}${getTodayString()}_${subjectId}${hasTwin ? `_${id}` : ""}`;
}
