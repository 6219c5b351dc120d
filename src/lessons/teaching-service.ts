import { teacherPauses } from "@/platform/idle";
import { shareRunning } from "@/shell/server/share-running";
import { db } from "@/store/core/db";
import type { LessonContent, LessonRecord, SkipKind, TeachingProgress } from "@/store/core/records";
import { repositories } from "@/store/repositories/repositories";
import { createId } from "@/store/rules/create-id";
import { getTodayString } from "@/store/rules/dates";
import { classifySkips } from "@/store/rules/skipped-topics";
import { compareText } from "@/store/rules/text-order";
import { calculateStatus, storeProgress } from "./subject-progress";
import { findNextTopic } from "./topic-queue";

export interface RecordLessonInput {
  classroomId: string;
  subjectId: string;
  /** Today when absent. */
  date?: string;
  /** Empty for teaching without a topic, two for a merged session. */
  lessonContentIds: readonly string[];
  activity?: string;
  notes?: string;
}

/** What happens to a topic that is passed over. */
export interface SkipDecision {
  lessonContentId: string;
  kind: SkipKind;
}

export interface ChapterTopicStatus {
  content: LessonContent;
  status: "taught" | "skipped" | "deferred" | "pending";
}

const TAUGHT_BEFORE = "قبلاً تدریس شده — از حالت رد کردن ثبت شد";

/** The one writer of what was taught, which topics are skipped, and how far each subject has come. */
export const teachingService = {
  calculateStatus,

  async recordLesson({
    classroomId,
    subjectId,
    date = getTodayString(),
    lessonContentIds,
    activity,
    notes,
  }: RecordLessonInput): Promise<LessonRecord> {
    const record = await repositories.lessonRecord.create({
      classroomId,
      subjectId,
      date,
      lessonContentIds: [...lessonContentIds],
      activity,
      notes,
      completed: true,
    });
    await followUp(classroomId, subjectId, date);
    return record;
  },

  syncProgress(classroomId: string, subjectId: string, lastTeachingDate: string): Promise<void> {
    return storeProgress(classroomId, subjectId, lastTeachingDate);
  },

  /** Teaches a later topic first, once it is stored what becomes of those before it. */
  async recordAhead(
    classroomId: string,
    subjectId: string,
    lessonContentId: string,
    skips: readonly SkipDecision[] = [],
    date = getTodayString(),
  ): Promise<LessonRecord> {
    // Who begins in the middle of the year passes over dozens, and after each commit the page reads all again.
    await db.transaction("rw", db.skippedTopics, db.lessonRecords, async () => {
      for (const skip of skips) await storeSkip({ classroomId, subjectId, ...skip }, date);
    });
    return this.recordLesson({ classroomId, subjectId, date, lessonContentIds: [lessonContentId] });
  },

  /** Takes back the subject's latest record of today. */
  async undoLastRecord(classroomId: string, subjectId: string): Promise<void> {
    const today = getTodayString();
    const records = await repositories.lessonRecord.getByClassroomAndDate(classroomId, today);
    const last = records
      .filter((record) => record.subjectId === subjectId && record.completed)
      .sort((a, b) => compareText(a.createdAt, b.createdAt))
      .at(-1);
    if (!last) return;
    await db.transaction("rw", db.lessonRecords, db.skippedTopics, async () => takeBack(last));
    await followUp(classroomId, subjectId, today);
  },

  /** Takes back a record, and with it the homework that was given for it. */
  async deleteRecordById(recordId: string, homeworkIds: readonly string[] = []): Promise<void> {
    const record = await repositories.lessonRecord.getById(recordId);
    if (!record) return;
    await db.transaction("rw", db.lessonRecords, db.skippedTopics, db.homework, async () => {
      for (const id of homeworkIds) await repositories.homework.delete(id);
      await takeBack(record);
    });
    await followUp(record.classroomId, record.subjectId, record.date);
  },

  /** A second decision about a topic takes the place of the first. */
  async skipTopic(
    classroomId: string,
    subjectId: string,
    lessonContentId: string,
    reason?: string,
    kind: SkipKind = "deferred",
  ): Promise<void> {
    await db.transaction("rw", db.skippedTopics, db.lessonRecords, async () =>
      storeSkip({ classroomId, subjectId, lessonContentId, kind, reason }),
    );
    if (kind === "taught_already") await followUp(classroomId, subjectId, getTodayString());
  },

  async unskipTopic(classroomId: string, lessonContentId: string): Promise<void> {
    const skipped = await repositories.skippedTopic.getByLessonContentId(classroomId, lessonContentId);
    if (skipped) await repositories.skippedTopic.delete(skipped.id);
  },

  /** As if the topic had never been taught: a record that held nothing else goes. */
  async untaughtTopic(classroomId: string, subjectId: string, lessonContentId: string): Promise<void> {
    await db.transaction("rw", db.skippedTopics, db.lessonRecords, async () => {
      await this.unskipTopic(classroomId, lessonContentId);
      for (const { id, lessonContentIds } of await repositories.lessonRecord.getTaught(
        classroomId,
        subjectId,
      )) {
        const others = lessonContentIds.filter((other) => other !== lessonContentId);
        if (others.length === lessonContentIds.length) continue;
        if (others.length) await repositories.lessonRecord.update({ id, lessonContentIds: others });
        else await repositories.lessonRecord.delete(id);
      }
    });
    await followUp(classroomId, subjectId, getTodayString());
  },

  /** Drops what is left of a chapter, and gives the number of topics. */
  async skipRemainingChapter(
    classroomId: string,
    subjectId: string,
    grade: number,
    chapterNumber: number,
  ): Promise<number> {
    const topics = await this.getChapterTopics(classroomId, subjectId, grade, chapterNumber);
    const pending = topics.filter(({ status }) => status === "pending");
    await db.transaction("rw", db.skippedTopics, async () => {
      for (const { content } of pending) {
        await storeSkip({ classroomId, subjectId, lessonContentId: content.id, kind: "dropped" });
      }
    });
    return pending.length;
  },

  /** The latest day first. */
  async getRecentRecords(classroomId: string, subjectId: string, count = 3): Promise<LessonRecord[]> {
    const records = await repositories.lessonRecord.getTaught(classroomId, subjectId);
    return records.sort((a, b) => compareText(b.date, a.date)).slice(0, count);
  },

  /** Counts anew after records came or went otherwise than through this service. */
  recomputeProgress(classroomId: string, subjectId: string): Promise<void> {
    return storeProgress(classroomId, subjectId);
  },

  getSubjectProgress(classroomId: string, subjectId: string): Promise<TeachingProgress | null> {
    return repositories.teachingProgress.getBySubject(classroomId, subjectId);
  },

  /** Gives the number of subjects that were counted. */
  runDailyProgressCheck: shareRunning(countOnceADay),

  getAllProgress(classroomId: string): Promise<TeachingProgress[]> {
    return repositories.teachingProgress.getByClassroomId(classroomId);
  },

  /** The topic that the next lesson teaches. */
  async getContentForLesson(
    classroomId: string,
    subjectId: string,
    grade: number,
  ): Promise<LessonContent | null> {
    return findNextTopic(...(await readTopics(classroomId, subjectId, grade)));
  },

  async getAvailableChapters(grade: number, subjectId: string): Promise<number[]> {
    const topics = await repositories.lessonContent.getByGradeSubject(grade, subjectId);
    return [...new Set(topics.map((topic) => topic.chapterNumber))].sort((a, b) => a - b);
  },

  async getChapterTopics(
    classroomId: string,
    subjectId: string,
    grade: number,
    chapterNumber: number,
  ): Promise<ChapterTopicStatus[]> {
    const [topics, taughtIds, { dropped, deferred }] = await readTopics(classroomId, subjectId, grade);
    const statusOf = (id: string) => {
      if (taughtIds.has(id)) return "taught";
      if (dropped.has(id)) return "skipped";
      return deferred.has(id) ? "deferred" : "pending";
    };
    return topics
      .filter((topic) => topic.chapterNumber === chapterNumber)
      .map((content) => ({ content, status: statusOf(content.id) }));
  },
};

/** The school month moves on also where nothing is taught, and the plan with it. */
async function countOnceADay(): Promise<number> {
  const today = getTodayString();
  const settings = await repositories.appSettings.getSettings();
  if (!settings || settings.progressCheckedDate === today) return 0;
  await teacherPauses();
  // Stands there until the count ends, unless more to count has come meanwhile.
  const mark = `counting ${createId()}`;
  await repositories.appSettings.patch({ progressCheckedDate: mark });
  const pairs = new Map(
    [
      ...(await repositories.teachingProgress.getAll()),
      ...(await repositories.lessonRecord.getClassroomSubjectPairs()),
    ].map(({ classroomId, subjectId }) => [`${classroomId}|${subjectId}`, { classroomId, subjectId }]),
  );
  let counted = 0;
  for (const { classroomId, subjectId } of pairs.values()) {
    // Many subjects of many years: between two of them the teacher's taps come first.
    await teacherPauses();
    try {
      await storeProgress(classroomId, subjectId);
      counted++;
    } catch {
      // The other subjects don't wait for this one; tomorrow it is tried again.
    }
  }
  const standing = await db.transaction("rw", db.appSettings, async () => {
    const current = (await repositories.appSettings.getSettings())?.progressCheckedDate;
    if (current === mark) await repositories.appSettings.patch({ progressCheckedDate: today });
    return current;
  });
  return standing === undefined ? countOnceADay() : counted;
}

/** Within a transaction. A topic that was taught before gets its record with it. */
async function storeSkip(
  skip: SkipDecision & { classroomId: string; subjectId: string; reason?: string },
  date = getTodayString(),
) {
  const { classroomId, subjectId, lessonContentId, kind, reason } = skip;
  await teachingService.unskipTopic(classroomId, lessonContentId);
  await repositories.skippedTopic.create({ classroomId, subjectId, lessonContentId, kind, reason });
  if (kind !== "taught_already") return;
  await repositories.lessonRecord.create({
    classroomId,
    subjectId,
    date,
    lessonContentIds: [lessonContentId],
    notes: reason || TAUGHT_BEFORE,
    completed: true,
  });
}

/** Within a transaction. The mark of a topic as taught before goes with its record: alone it would keep the topic out of every lesson to come. */
async function takeBack({ id, classroomId, lessonContentIds }: LessonRecord): Promise<void> {
  await repositories.lessonRecord.delete(id);
  for (const topicId of lessonContentIds) {
    const skipped = await repositories.skippedTopic.getByLessonContentId(classroomId, topicId);
    if (skipped?.kind === "taught_already") await repositories.skippedTopic.delete(skipped.id);
  }
}

/** The teaching itself is stored by now: where it can't be counted, the next count makes it good. */
async function followUp(classroomId: string, subjectId: string, date: string): Promise<void> {
  // The count keeps the tables to itself: the screens that wait for the next topic read them before.
  await new Promise((resolve) => setTimeout(resolve));
  await storeProgress(classroomId, subjectId, date).catch(() => undefined);
}

/** The topics of a subject in the order of the plan, those taught, and those skipped. */
async function readTopics(classroomId: string, subjectId: string, grade: number) {
  const [topics, taughtIds, skips] = await Promise.all([
    repositories.lessonContent.getByGradeSubject(grade, subjectId),
    repositories.lessonRecord.getTaughtLessonContentIds(classroomId, subjectId),
    repositories.skippedTopic.getByClassroomAndSubject(classroomId, subjectId),
  ]);
  return [topics, taughtIds, classifySkips(skips)] as const;
}
