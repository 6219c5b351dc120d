import type { LessonContent, MergedSession, TeachingProgress } from "@/store/core/records";
import type { TopicQueueItem } from "./topic-queue";

/** A coming topic that belongs to an occasion, such as the one on Yalda night. */
export interface CalendarHint {
  lessonContentId: string;
  topic: string;
  occasionLabel: string;
  /** The first day. */
  occasionDate: string;
  /** The first day as "۳۰ آذر". */
  occasionDisplay: string;
  /** Below zero while the occasion lasts. */
  daysUntil: number;
  /** Whether the date is official and not an estimate. */
  verified: boolean;
  isNextTopic: boolean;
  /** How many open topics come before it. */
  topicsAway: number;
}

/** What a classroom learns in one subject on one day, however many periods that takes. */
export interface DayLesson {
  /** The timetable row of the subject's first period. */
  scheduleId: string;
  subjectId: string;
  subjectName: string;
  subjectColor: string;
  subjectIcon: string;
  lessonOrder: number;
  /** Absent, like both counts, while nothing was taught. */
  progressStatus?: TeachingProgress["status"];
  completedTopics?: number;
  targetTopics?: number;
  /** Whether the grade has topics of the subject. */
  hasContentBank: boolean;
  /** True for secondary grades, whose lessons may be recorded without a topic. */
  contentless?: true;
  /** The next topic. */
  content: LessonContent | null;
  /** Whether that topic had been put off. */
  contentDeferred: boolean;
  calendarHint?: CalendarHint;
  topicQueue: TopicQueueItem[];
  /** A catch-up session that teaches `content` together with `secondaryContent`. */
  mergedSession?: MergedSession;
  secondaryContent?: LessonContent;
  /** Only when there are several. */
  periodsToday?: number;
}
