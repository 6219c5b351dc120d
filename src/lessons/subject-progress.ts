import { db } from "@/store/core/db";
import type { LessonContent, LessonRecord, TeachingProgress } from "@/store/core/records";
import { repositories } from "@/store/repositories/repositories";
import { getCurrentShamsiMonth, getSchoolMonth, getTodayString } from "@/store/rules/dates";
import { classifySkips, type SkipSets } from "@/store/rules/skipped-topics";
import { compareText } from "@/store/rules/text-order";

type Progress = Pick<TeachingProgress, "completedTopics" | "targetTopics" | "status">;

const SCHOOL_MONTHS = 8;

export function calculateStatus(completed: number, target: number): TeachingProgress["status"] {
  if (completed === target) return "onTrack";
  return completed > target ? "ahead" : "behind";
}

/** By the end of a school month its topics should be taught: those of the months before count now, from Khordad on all of the year. */
function measureProgress(
  topics: readonly Pick<LessonContent, "id" | "section">[],
  taughtIds: ReadonlySet<string>,
  { dropped }: Pick<SkipSets, "dropped">,
): Progress {
  const completedTopics = topics.filter(({ id }) => taughtIds.has(id)).length;
  const month = getSchoolMonth(getCurrentShamsiMonth());
  if (month === 1) return { completedTopics, targetTopics: 0, status: "onTrack" };
  const lastMonth = month ? month - 1 : SCHOOL_MONTHS;
  const targetTopics = topics.filter(
    ({ id, section }) => (section || 1) <= lastMonth && !dropped.has(id),
  ).length;
  return { completedTopics, targetTopics, status: calculateStatus(completedTopics, targetTopics) };
}

/**
 * Counts a subject of a classroom anew, and stores what has changed. Without a date the last day of teaching is looked for.
 * Reads and write are one transaction: a daily check that meets a recording would otherwise leave two rows, or an old count.
 */
export function storeProgress(classroomId: string, subjectId: string, teachingDate?: string): Promise<void> {
  const tables = [db.classrooms, db.lessonContent, db.lessonRecords, db.skippedTopics, db.teachingProgress];
  return db.transaction("rw", tables, async () => {
    const [classroom, stored, records] = await Promise.all([
      repositories.classroom.getById(classroomId),
      repositories.teachingProgress.getBySubject(classroomId, subjectId),
      repositories.lessonRecord.getTaught(classroomId, subjectId),
    ]);
    if (!classroom || (!teachingDate && !stored && !records.length)) return;
    const [topics, skips] = await Promise.all([
      repositories.lessonContent.getByGradeSubject(classroom.grade, subjectId),
      repositories.skippedTopic.getByClassroomAndSubject(classroomId, subjectId),
    ]);
    if (!topics.length) return;

    const taughtIds = new Set(records.flatMap((record) => record.lessonContentIds));
    const progress = {
      ...measureProgress(topics, taughtIds, classifySkips(skips)),
      lastTeachingDate: teachingDate ?? lastDateOf(records, stored),
    };
    if (!stored) await repositories.teachingProgress.create({ classroomId, subjectId, ...progress });
    else if (!isSame(stored, progress)) {
      await repositories.teachingProgress.update({ id: stored.id, ...progress });
    }
  });
}

function lastDateOf(records: readonly LessonRecord[], stored: TeachingProgress | null): string {
  const newest = records.reduce<LessonRecord | undefined>(
    (latest, record) => (latest && latest.createdAt >= record.createdAt ? latest : record),
    undefined,
  );
  const dates = [newest?.date, stored?.lastTeachingDate].filter((date) => date !== undefined);
  return dates.sort(compareText).at(-1) || getTodayString();
}

/** An unchanged row isn't written, for every screen that shows it would read all again. */
function isSame(stored: TeachingProgress, progress: Progress & Pick<TeachingProgress, "lastTeachingDate">) {
  return (
    stored.completedTopics === progress.completedTopics &&
    stored.targetTopics === progress.targetTopics &&
    stored.status === progress.status &&
    stored.lastTeachingDate === progress.lastTeachingDate
  );
}
