import { requireActiveClassroom } from "@/shell/classroom/active-classroom";
import { errorSentence } from "@/shell/error-sentence";
import { createLiveQueryStore } from "@/store/core/live-query-store";
import type { LessonContent, LessonRecord, Subject } from "@/store/core/records";
import { repositories } from "@/store/repositories/repositories";
import { pickLatestBySequence } from "@/store/rules/lesson-sequence";
import { subjectsForClassroom } from "@/store/rules/subject-filters";
import { lessonsFingerprint } from "@/teaching/core/day-lessons";

export interface SmartHomeworkData {
  grade: number | null;
  /** Those of the active classroom. */
  subjects: readonly Subject[];
  /** The topic taught last in each subject. */
  latestBySubject: Readonly<Record<string, LessonContent | null>>;
}

export const smartHomeworkStore = createLiveQueryStore<SmartHomeworkData>({
  fetch: loadSmartHomeworkData,
  fallback: { grade: null, subjects: [], latestBySubject: {} },
  fingerprint: lessonsFingerprint,
  errorMessage: (error) => errorSentence(error, "خطا در بارگذاری"),
});

async function loadSmartHomeworkData(): Promise<SmartHomeworkData> {
  const classroom = await requireActiveClassroom();
  const [gradeSubjects, records] = await Promise.all([
    repositories.subject.getByGrade(classroom.grade),
    repositories.lessonRecord.getTaught(classroom.id),
  ]);
  const subjects = subjectsForClassroom(gradeSubjects, classroom);
  const latestTopics = await Promise.all(subjects.map(({ id }) => readLatestTopic(id, records)));
  return {
    grade: classroom.grade,
    subjects,
    latestBySubject: Object.fromEntries(subjects.map(({ id }, index) => [id, latestTopics[index] ?? null])),
  };
}

async function readLatestTopic(subjectId: string, records: readonly LessonRecord[]) {
  const ofSubject = records.filter((record) => record.subjectId === subjectId);
  const [first, ...others] = ofSubject;
  if (!first) return null;
  const latest = others.reduce((last, record) => (record.createdAt > last.createdAt ? record : last), first);
  const topics = await Promise.all(
    latest.lessonContentIds.map((id) => repositories.lessonContent.getById(id)),
  );
  return pickLatestBySequence(topics.filter((topic) => topic !== null));
}
