import { daysSince, localDayOf } from "@/roster/day-gaps";
import type { LessonContent, LessonRecord } from "@/store/core/records";
import { repositories } from "@/store/repositories/repositories";
import { pickLatestBySequence } from "@/store/rules/lesson-sequence";
import { compareText } from "@/store/rules/text-order";

interface OfSubject {
  subjectId: string;
  subjectName: string;
}

export interface TaughtTopic extends OfSubject {
  content: LessonContent;
}

export interface FinishedChapter extends OfSubject {
  chapterNumber: number;
  /** Its last topic. */
  lessonContentId: string;
  /** The name of an introductory chapter, which has no number to be called by. */
  chapterLabel?: string;
}

/** Days for which a chapter whose remaining topics were dropped is worth a mention. */
const RECENT_DAYS = 7;

/** No paper exams are written in them. */
const EXAM_ALERT_EXCLUDED_SUBJECTS = ["قرآن", "هنر", "تفکر و پژوهش", "کار و فناوری", "ورزش"];

/** They're told the grade: every switch writes to the classrooms, and would have all this read anew. */
export const chapterAlertFinder = {
  /** The topic with which each subject stands now. */
  async getLatestTaughtPerSubject(classroomId: string, grade: number): Promise<TaughtTopic[]> {
    const [progress, records] = await Promise.all([
      repositories.teachingProgress.getByClassroomId(classroomId),
      repositories.lessonRecord.getTaught(classroomId),
    ]);
    const latest = new Map<string, LessonRecord>();
    for (const record of records) {
      const earlier = latest.get(record.subjectId);
      if (!earlier || record.createdAt > earlier.createdAt) latest.set(record.subjectId, record);
    }
    const found = await Promise.all(
      progress.map(async ({ subjectId }) => {
        const ids = latest.get(subjectId)?.lessonContentIds ?? [];
        const [subject, ...topics] = await Promise.all([
          repositories.subject.getById(subjectId),
          ...ids.map((id) => repositories.lessonContent.getById(id)),
        ]);
        const ofClass = topics.filter((topic) => topic?.subjectId === subjectId && topic.grade === grade);
        const content = pickLatestBySequence(ofClass.filter((topic) => topic !== null));
        return content && subject ? [{ subjectId, subjectName: subject.name, content }] : [];
      }),
    );
    return found.flat();
  },

  /** Chapters taught to their end or cut short, for which no exam was recorded yet. */
  async getChapterEndAlerts(
    classroomId: string,
    grade: number,
    taught: readonly TaughtTopic[],
    today: string,
  ): Promise<FinishedChapter[]> {
    const [cutShort, exams] = await Promise.all([
      chapterAlertFinder.getSkipFinishedChapterAlerts(classroomId, grade, today),
      repositories.exam.getByClassroom(classroomId),
    ]);
    const ended = taught
      .filter(({ content }) => content.isChapterEnd)
      .map(({ content, ...subject }) => chapterOf(subject, content));
    const chapters = new Map(
      [...ended, ...cutShort].map((chapter) => [`${chapter.subjectId}-${chapter.chapterNumber}`, chapter]),
    );
    return [...chapters.values()].filter(
      ({ subjectId, subjectName, chapterNumber }) =>
        !EXAM_ALERT_EXCLUDED_SUBJECTS.includes(subjectName) &&
        !exams.some((exam) => exam.subjectId === subjectId && exam.chapterNumbers?.includes(chapterNumber)),
    );
  },

  /** Chapters that ended because the rest of their topics was dropped. */
  async getSkipFinishedChapterAlerts(
    classroomId: string,
    grade: number,
    today: string,
  ): Promise<FinishedChapter[]> {
    const skips = await repositories.skippedTopic.getByClassroom(classroomId);
    const dropped = skips.filter((skip) => skip.kind === "dropped");
    if (!dropped.length) return [];

    const records = await repositories.lessonRecord.getTaught(classroomId);
    const subjectIds = [...new Set(dropped.map((skip) => skip.subjectId))];
    const found = await Promise.all(
      subjectIds.map(async (subjectId) => {
        const [subject, topics] = await Promise.all([
          repositories.subject.getById(subjectId),
          repositories.lessonContent.getByGradeSubject(grade, subjectId),
        ]);
        if (!subject) return [];
        const lessons = records.filter((record) => record.subjectId === subjectId);
        const taughtIds = new Set(lessons.flatMap((lesson) => lesson.lessonContentIds));
        const droppedOn = new Map(dropped.map((skip) => [skip.lessonContentId, localDayOf(skip.updatedAt)]));

        const numbers = new Set(topics.map((topic) => topic.chapterNumber));
        return [...numbers].flatMap((chapterNumber) => {
          const chapter = topics.filter((topic) => topic.chapterNumber === chapterNumber);
          const drops = chapter.flatMap(({ id }) => droppedOn.get(id) ?? []);
          const isFinished = chapter.every(({ id }) => taughtIds.has(id) || droppedOn.has(id));
          const last = chapter.at(-1);
          if (!last || !drops.length || !isFinished) return [];
          const activity = [...drops, ...lessons.map(({ date }) => date)].sort(compareText).at(-1) ?? "";
          return daysSince(activity, today) > RECENT_DAYS
            ? []
            : [chapterOf({ subjectId, subjectName: subject.name }, last)];
        });
      }),
    );
    return found.flat();
  },
};

function chapterOf(subject: OfSubject, { id, chapterNumber, topic }: LessonContent): FinishedChapter {
  const chapterLabel = chapterLabelOf(chapterNumber, topic);
  return { ...subject, chapterNumber, lessonContentId: id, ...(chapterLabel && { chapterLabel }) };
}

/** An introductory chapter is called by the beginning of its topic: "ستایش" of "ستایش: به نام خداوند". */
export function chapterLabelOf(chapterNumber: number, topic: string): string | undefined {
  if (chapterNumber !== 0) return undefined;
  return /^.[^:—]*/s.exec(topic)?.[0].trim() || undefined;
}
