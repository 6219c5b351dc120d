import type { RemedialMergeChapter } from "@/ai/prompts/remedial-merge";
import { repositories } from "@/store/repositories/repositories";
import { getCurrentShamsiMonth, getSchoolMonth } from "@/store/rules/dates";
import { classifySkips } from "@/store/rules/skipped-topics";
import { isSubjectOfClassroom } from "@/store/rules/subject-filters";

const SCHOOL_MONTHS = 8;
const WEEKS_OF_MONTH = 4;
/** As many of the next topics are looked at for pairs. */
const WINDOW_SIZE = 8;

/** A subject that is behind the plan. */
export interface RemedialSubjectStatus {
  subjectId: string;
  subjectName: string;
  subjectColor: string;
  completedTopics: number;
  targetTopics: number;
  /** What should have been taught by now. */
  backlog: number;
  /** All that is still to be taught this year. */
  pendingCount: number;
  /** Until the end of the school year; a lesson of every other week counts half. */
  remainingSessions: number;
  /** More topics than lessons are left. */
  needsCompression: boolean;
}

/** What there is to catch up, and with which lessons. */
export const remedialPlanService = {
  async getSubjectStatuses(classroomId: string): Promise<RemedialSubjectStatus[]> {
    const classroom = await repositories.classroom.getById(classroomId);
    if (!classroom) return [];
    const [slots, subjects, progress, records, skips] = await Promise.all([
      repositories.weeklySchedule.getByClassroomId(classroomId),
      repositories.subject.getAll(),
      repositories.teachingProgress.getByClassroomId(classroomId),
      repositories.lessonRecord.getTaught(classroomId),
      repositories.skippedTopic.getByClassroom(classroomId),
    ]);
    const taughtIds = new Set(records.flatMap((record) => record.lessonContentIds));
    const { excluded } = classifySkips(skips);
    const weeks = weeksLeft();

    const statuses = subjects
      .filter((subject) => isSubjectOfClassroom(subject, classroom))
      .map(async ({ id, name, color }): Promise<RemedialSubjectStatus[]> => {
        const standing = progress.find((row) => row.subjectId === id);
        if (standing?.status !== "behind") return [];
        const { completedTopics, targetTopics } = standing;
        const topics = await repositories.lessonContent.getByGradeSubject(classroom.grade, id);
        const pendingCount = topics.filter(
          (topic) => !taughtIds.has(topic.id) && !excluded.has(topic.id),
        ).length;
        const remainingSessions = slots
          .filter((slot) => slot.subjectId === id)
          .reduce((sum, { weekParity }) => sum + (weekParity ? weeks / 2 : weeks), 0);
        return [
          {
            subjectId: id,
            subjectName: name,
            subjectColor: color,
            completedTopics,
            targetTopics,
            backlog: Math.max(0, targetTopics - completedTopics),
            pendingCount,
            remainingSessions,
            needsCompression: pendingCount > remainingSessions,
          },
        ];
      });
    return (await Promise.all(statuses)).flat();
  },

  /** The next topics of a subject, in chapters that have at least two of them. */
  async getPendingTopicsByChapter(
    classroomId: string,
    subjectId: string,
    grade: number,
    windowSize = WINDOW_SIZE,
  ): Promise<RemedialMergeChapter[]> {
    const [topics, taughtIds, skips] = await Promise.all([
      repositories.lessonContent.getByGradeSubject(grade, subjectId),
      repositories.lessonRecord.getTaughtLessonContentIds(classroomId, subjectId),
      repositories.skippedTopic.getByClassroomAndSubject(classroomId, subjectId),
    ]);
    const { excluded } = classifySkips(skips);
    const next = topics
      .filter(({ id }) => !taughtIds.has(id) && !excluded.has(id))
      .slice(0, windowSize)
      .map(({ id, topic, chapterNumber, sessionObjectives }) => ({
        chapterNumber,
        // A topic that was set back to its original may have null in place of the list.
        topic: { id, title: topic, objectives: sessionObjectives ?? [] },
      }));
    return [...new Set(next.map(({ chapterNumber }) => chapterNumber))]
      .sort((a, b) => a - b)
      .map((chapterNumber) => ({
        chapterNumber,
        topics: next.filter((item) => item.chapterNumber === chapterNumber).map(({ topic }) => topic),
      }))
      .filter((chapter) => chapter.topics.length >= 2);
  },
};

/** Four for each school month from the current one on; none in the months of exams and summer. */
function weeksLeft(): number {
  const month = getSchoolMonth(getCurrentShamsiMonth());
  return month ? (SCHOOL_MONTHS - month + 1) * WEEKS_OF_MONTH : 0;
}
