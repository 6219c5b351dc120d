import type { WeekParity } from "@/store/core/records";
import { repositories } from "@/store/repositories/repositories";
import { isSecondaryGrade } from "@/store/rules/grades";
import { classifySkips } from "@/store/rules/skipped-topics";
import { UNKNOWN_SUBJECT } from "@/store/rules/unknown-subject";
import { findCalendarHint } from "./calendar-hint";
import type { DayLesson } from "./day-lesson";
import { buildTopicQueue, findNextTopic } from "./topic-queue";

/** The lessons of a weekday, from Saturday 0 to Friday 6, in the order of their first period. Without a parity those of both weeks. */
export async function buildLessonsForDay(
  classroomId: string,
  grade: number,
  weekday: number,
  academicYear: string,
  parity?: WeekParity,
): Promise<DayLesson[]> {
  // What belongs to the classroom is read once for all subjects.
  const [slots, records, skips, progress, sessions] = await Promise.all([
    repositories.weeklySchedule.getByDay(classroomId, weekday + 1),
    repositories.lessonRecord.getTaught(classroomId),
    repositories.skippedTopic.getByClassroom(classroomId),
    repositories.teachingProgress.getByClassroomId(classroomId),
    repositories.mergedSession.getActiveByClassroom(classroomId),
  ]);
  const periods = slots
    .filter(({ weekParity }) => !weekParity || !parity || weekParity === parity)
    .sort((a, b) => a.lessonOrder - b.lessonOrder);
  const firstPeriods = periods.filter(
    ({ subjectId }, place) => periods.findIndex((period) => period.subjectId === subjectId) === place,
  );

  async function lessonOf({ id, subjectId, lessonOrder }: (typeof periods)[number]): Promise<DayLesson> {
    const isOfSubject = (row: { subjectId: string }) => row.subjectId === subjectId;
    const [subject, topics] = await Promise.all([
      repositories.subject.getById(subjectId),
      repositories.lessonContent.getByGradeSubject(grade, subjectId),
    ]);
    const taughtIds = new Set(records.filter(isOfSubject).flatMap((record) => record.lessonContentIds));
    const skipped = classifySkips(skips.filter(isOfSubject));
    const content = findNextTopic(topics, taughtIds, skipped);
    const openTopics = topics.filter((topic) => !taughtIds.has(topic.id) && !skipped.excluded.has(topic.id));
    const calendarHint = findCalendarHint(openTopics, academicYear);
    const standing = progress.find(isOfSubject);
    const periodsToday = periods.filter(isOfSubject).length;

    const mergedSession = sessions.find(
      ({ sourceItems }) => sourceItems.length >= 2 && sourceItems[0]?.lessonContentId === content?.id,
    );
    const secondId = mergedSession?.sourceItems[1]?.lessonContentId;
    const secondaryContent = secondId && (await repositories.lessonContent.getById(secondId));

    return {
      scheduleId: id,
      subjectId,
      subjectName: subject?.name || UNKNOWN_SUBJECT.name,
      subjectColor: subject?.color || UNKNOWN_SUBJECT.color,
      subjectIcon: subject?.icon || "book",
      lessonOrder,
      ...(standing && {
        progressStatus: standing.status,
        completedTopics: standing.completedTopics,
        targetTopics: standing.targetTopics,
      }),
      hasContentBank: topics.length > 0,
      ...(isSecondaryGrade(grade) && { contentless: true }),
      content,
      contentDeferred: content !== null && skipped.deferred.has(content.id),
      ...(calendarHint && { calendarHint }),
      topicQueue: buildTopicQueue(topics, taughtIds, skipped),
      ...(mergedSession && { mergedSession }),
      ...(secondaryContent && { secondaryContent }),
      ...(periodsToday > 1 && { periodsToday }),
    };
  }

  return Promise.all(firstPeriods.map(lessonOf));
}

/** Equal for equal lessons. A record stands for itself by its id and the time of its last change: the plans are long. */
export function lessonsFingerprint(data: unknown): string {
  return JSON.stringify(data, (_, value) => (value?.updatedAt ? `${value.id} ${value.updatedAt}` : value));
}
