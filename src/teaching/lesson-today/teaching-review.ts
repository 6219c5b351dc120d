import { db } from "@/store/core/db";
import { isLive } from "@/store/core/ids";
import type { Homework, LessonRecord } from "@/store/core/records";
import { repositories } from "@/store/repositories/repositories";
import { readMoment } from "@/store/rules/dates";
import { toPersianDigits } from "@/store/rules/digits";
import { compareText } from "@/store/rules/text-order";

/** One lesson record of the day. */
export interface TeachingReviewSession {
  recordId: string;
  topics: string[];
  /** The day's homework that belongs to it, and perhaps to another session too. */
  homeworkIds: string[];
  /** The part of that homework which nothing else of the day keeps: it goes with the record. */
  ownHomeworkIds: string[];
  /** "۰۸:۰۵", or empty. */
  recordedAt: string;
}

/** What one subject was taught on a day. */
export interface TeachingReviewEntry {
  subjectId: string;
  subjectName: string;
  /** Each once. */
  homeworkIds: string[];
  recordedAt: string;
  /** The earliest first. */
  sessions: TeachingReviewSession[];
}

/** The day's records of a classroom, by subject in the order in which they were first recorded. */
export function readTeachingReview(classroomId: string, date: string): Promise<TeachingReviewEntry[]> {
  const tables = [db.lessonRecords, db.homework, db.subjects, db.lessonContent];
  return db.transaction("r", tables, async () => readEntries(classroomId, date));
}

async function readEntries(classroomId: string, date: string): Promise<TeachingReviewEntry[]> {
  const [records, homework] = await Promise.all([
    repositories.lessonRecord.getByClassroomAndDate(classroomId, date),
    repositories.homework.getByAssignedDate(classroomId, date),
  ]);
  records.sort((a, b) => compareText(a.createdAt, b.createdAt));
  const subjectIds = [...new Set(records.map((record) => record.subjectId))];
  const topicIds = [...new Set(records.flatMap((record) => record.lessonContentIds))];
  const [subjects, contents] = await Promise.all([
    db.subjects.bulkGet(subjectIds),
    db.lessonContent.bulkGet(topicIds),
  ]);
  const topics = new Map(
    contents.flatMap((content) => (content && isLive(content) ? [[content.id, content.topic]] : [])),
  );
  return subjectIds.map((subjectId, place) => {
    const isOfSubject = (row: { subjectId: string }) => row.subjectId === subjectId;
    const sessions = sessionsOf(records.filter(isOfSubject), homework.filter(isOfSubject), topics);
    return {
      subjectId,
      subjectName: subjects[place]?.name || "درس",
      homeworkIds: [...new Set(sessions.flatMap((session) => session.homeworkIds))],
      recordedAt: sessions.filter((session) => session.recordedAt).at(-1)?.recordedAt ?? "",
      sessions,
    };
  });
}

/** Of one subject. */
function sessionsOf(
  records: readonly LessonRecord[],
  homework: readonly Homework[],
  topics: ReadonlyMap<string, string>,
): TeachingReviewSession[] {
  return records.map((record, place) => {
    const linked = homework.filter(({ lessonContentId }) =>
      lessonContentId
        ? record.lessonContentIds.includes(lessonContentId)
        : record.lessonContentIds.length > 0 || place === 0,
    );
    const others = records.filter((other) => other !== record);
    const own = linked.filter(({ lessonContentId }) =>
      lessonContentId
        ? others.every((other) => !other.lessonContentIds.includes(lessonContentId))
        : others.length === 0,
    );
    return {
      recordId: record.id,
      topics: record.lessonContentIds.map((id) => topics.get(id)).filter((topic) => topic !== undefined),
      homeworkIds: linked.map(({ id }) => id),
      ownHomeworkIds: own.map(({ id }) => id),
      recordedAt: timeOf(record.createdAt),
    };
  });
}

function timeOf(moment: string): string {
  const date = readMoment(moment);
  return date ? toPersianDigits(date.toTimeString().slice(0, 5)) : "";
}
