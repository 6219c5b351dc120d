import { db } from "@/store/core/db";
import type { LessonContent, Subject, WeeklySchedule, WeekParity } from "@/store/core/records";
import { repositories } from "@/store/repositories/repositories";
import { isSecondaryGrade } from "@/store/rules/grades";
import { classifySkips } from "@/store/rules/skipped-topics";
import { UNKNOWN_SUBJECT } from "@/store/rules/unknown-subject";
import { findCalendarHint } from "./calendar-hint";
import type { DayLesson } from "./day-lesson";
import { buildTopicQueue, findNextTopic, isStillToTeach } from "./topic-queue";

/** What a weekday's timetable and the lesson plans say. It is long, and seldom changes. */
export interface DayPlan {
  grade: number;
  academicYear: string;
  /** In the order of their first period. */
  subjects: PlannedSubject[];
}

interface PlannedSubject {
  firstPeriod: WeeklySchedule;
  periods: number;
  subject: Subject | null;
  topics: LessonContent[];
}

/** What has become of the plans in a classroom. It changes with every lesson. */
export type ClassState = Awaited<ReturnType<typeof readClassState>>;

/** The lessons of a weekday, from Saturday 0 to Friday 6, in the order of their first period. Without a parity those of both weeks. */
export async function buildLessonsForDay(
  classroomId: string,
  grade: number,
  weekday: number,
  academicYear: string,
  parity?: WeekParity,
): Promise<DayLesson[]> {
  const [plan, state] = await Promise.all([
    readDayPlan(classroomId, grade, weekday, academicYear, parity),
    readClassState(classroomId),
  ]);
  return lessonsOf(plan, state);
}

export async function readDayPlan(
  classroomId: string,
  grade: number,
  weekday: number,
  academicYear: string,
  parity?: WeekParity,
): Promise<DayPlan> {
  const slots = await repositories.weeklySchedule.getByDay(classroomId, weekday + 1);
  const periods = slots
    .filter(({ weekParity }) => !weekParity || !parity || weekParity === parity)
    .sort((a, b) => a.lessonOrder - b.lessonOrder);
  const subjectIds = [...new Set(periods.map((period) => period.subjectId))];
  const [rows, topics] = await Promise.all([
    db.subjects.bulkGet(subjectIds),
    Promise.all(subjectIds.map((id) => repositories.lessonContent.getByGradeSubject(grade, id))),
  ]);
  const subjects = subjectIds.map((subjectId, place) => {
    const [firstPeriod, ...others] = periods.filter((period) => period.subjectId === subjectId);
    const subject = rows[place] ?? null;
    return firstPeriod && { firstPeriod, periods: others.length + 1, subject, topics: topics[place] ?? [] };
  });
  return { grade, academicYear, subjects: subjects.filter((subject) => subject !== undefined) };
}

/** What belongs to the classroom is read once for all subjects. */
export function readClassState(classroomId: string) {
  const tables = [db.lessonRecords, db.skippedTopics, db.teachingProgress, db.mergedSessions];
  return db.transaction("r", tables, async () => {
    const [records, skips, progress, sessions] = await Promise.all([
      repositories.lessonRecord.getTaught(classroomId),
      repositories.skippedTopic.getByClassroom(classroomId),
      repositories.teachingProgress.getByClassroomId(classroomId),
      repositories.mergedSession.getActiveByClassroom(classroomId),
    ]);
    return { records, skips, progress, sessions };
  });
}

export function lessonsOf({ grade, academicYear, subjects }: DayPlan, state: ClassState): DayLesson[] {
  return subjects.map(({ firstPeriod, periods, subject, topics }) => {
    const { id, subjectId, lessonOrder } = firstPeriod;
    const isOfSubject = (row: { subjectId: string }) => row.subjectId === subjectId;
    const taughtIds = new Set(state.records.filter(isOfSubject).flatMap((record) => record.lessonContentIds));
    const skipped = classifySkips(state.skips.filter(isOfSubject));
    const content = findNextTopic(topics, taughtIds, skipped);
    const openTopics = topics.filter((topic) => !taughtIds.has(topic.id) && !skipped.excluded.has(topic.id));
    const calendarHint = findCalendarHint(openTopics, academicYear);
    const standing = state.progress.find(isOfSubject);
    const mergedSession = state.sessions.find(
      (session) =>
        session.sourceItems[0]?.lessonContentId === content?.id && isStillToTeach(session, taughtIds),
    );
    const secondId = mergedSession?.sourceItems[1]?.lessonContentId;
    const secondaryContent = topics.find((topic) => topic.id === secondId);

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
      ...(periods > 1 && { periodsToday: periods }),
    };
  });
}

/** Equal for equal lessons. A record stands for itself by its id and the time of its last change: the plans are long. */
export function lessonsFingerprint(data: unknown): string {
  return JSON.stringify(data, (_, value) => (value?.updatedAt ? `${value.id} ${value.updatedAt}` : value));
}
