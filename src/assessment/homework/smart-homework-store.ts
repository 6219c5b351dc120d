import { lessonsFingerprint } from "@/lessons/day-lessons";
import { requireActiveClassroom } from "@/shell/classroom/active-classroom";
import { errorSentence } from "@/shell/error-sentence";
import { createLiveQueryStore } from "@/store/core/live-query-store";
import type { LessonContent, LessonRecord } from "@/store/core/records";
import { repositories } from "@/store/repositories/repositories";
import { pickLatestBySequence } from "@/store/rules/lesson-sequence";

export interface SmartHomeworkData {
  grade: number | null;
  /** The topic taught last in each subject of the active classroom. */
  latestBySubject: Readonly<Record<string, LessonContent | null>>;
}

export const smartHomeworkStore = createLiveQueryStore<SmartHomeworkData>({
  fetch: loadSmartHomeworkData,
  fallback: { grade: null, latestBySubject: {} },
  fingerprint: lessonsFingerprint,
  errorMessage: (error) => errorSentence(error, "خطا در بارگذاری"),
});

async function loadSmartHomeworkData(): Promise<SmartHomeworkData> {
  const classroom = await requireActiveClassroom();
  // One read of all: a look-up for each subject would go through the same records again and again.
  const latest = new Map<string, LessonRecord>();
  for (const record of await repositories.lessonRecord.getTaught(classroom.id)) {
    const known = latest.get(record.subjectId);
    if (!known || record.createdAt > known.createdAt) latest.set(record.subjectId, record);
  }
  const topics = await Promise.all(Array.from(latest.values(), readLatestTopic));
  return {
    grade: classroom.grade,
    latestBySubject: Object.fromEntries([...latest.keys()].map((id, place) => [id, topics[place] ?? null])),
  };
}

async function readLatestTopic({ lessonContentIds }: LessonRecord): Promise<LessonContent | null> {
  const topics = await Promise.all(lessonContentIds.map((id) => repositories.lessonContent.getById(id)));
  return pickLatestBySequence(topics.filter((topic) => topic !== null));
}
