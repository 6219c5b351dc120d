import { errorSentence } from "@/shell/error-sentence";
import { createLiveQueryStore } from "@/store/core/live-query-store";
import type { LessonContent, Subject } from "@/store/core/records";
import { repositories } from "@/store/repositories/repositories";
import { lessonOrderKey } from "@/store/rules/lesson-sequence";
import { classifySkips } from "@/store/rules/skipped-topics";
import { readActiveSubjects } from "./active-subjects";

/** Where the active classroom stands with a topic. */
export type LessonBankStatus = "taught" | "skipped" | "deferred" | "upcoming";

export interface LessonBankData {
  subjects: readonly Subject[];
  /** By subject id, as they are taught. */
  contentsBySubject: ReadonlyMap<string, readonly LessonContent[]>;
  /** By the id of the topic. */
  statusMap: ReadonlyMap<string, LessonBankStatus>;
}

const NOTHING: LessonBankData = { subjects: [], contentsBySubject: new Map(), statusMap: new Map() };

/** Every topic of the active classroom's grade. */
export async function loadLessonBankData(): Promise<LessonBankData> {
  const { classroom, subjects } = await readActiveSubjects();

  const [records, skips, ...contents] = await Promise.all([
    repositories.lessonRecord.getByClassroom(classroom.id),
    repositories.skippedTopic.getByClassroom(classroom.id),
    ...subjects.map(({ id }) => repositories.lessonContent.getByGradeSubject(classroom.grade, id)),
  ]);
  const taught = new Set(records.flatMap(({ lessonContentIds }) => lessonContentIds));
  const { dropped, deferred } = classifySkips(skips);
  const statusOf = ({ id }: LessonContent): LessonBankStatus => {
    if (taught.has(id)) return "taught";
    if (dropped.has(id)) return "skipped";
    return deferred.has(id) ? "deferred" : "upcoming";
  };
  return {
    subjects,
    contentsBySubject: new Map(subjects.map(({ id }, place) => [id, contents[place] ?? []])),
    statusMap: new Map(contents.flat().map((topic) => [topic.id, statusOf(topic)])),
  };
}

/** Of what the list shows only the names, the order and the status: a changed page number comes with the next visit. */
export function lessonBankFingerprint({ subjects, contentsBySubject, statusMap }: LessonBankData): string {
  const contents = [...contentsBySubject.values()].map((topics) =>
    topics.map((topic) => [topic.id, lessonOrderKey(topic), topic.topic, topic.chapterNumber]),
  );
  return JSON.stringify([subjects.map(({ id, name }) => [id, name]), contents, [...statusMap]]);
}

export const lessonBankStore = createLiveQueryStore({
  fetch: loadLessonBankData,
  fallback: NOTHING,
  fingerprint: lessonBankFingerprint,
  errorMessage: (error) => errorSentence(error, "خطا در بارگذاری"),
});
