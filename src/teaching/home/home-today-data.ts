import type { LessonRecord, TeachingProgress } from "@/store/core/records";

/** One period of today's timetable. Two periods of a subject share record, completion and progress. */
export interface HomeLesson {
  scheduleId: string;
  subjectId: string;
  subjectName: string;
  lessonOrder: number;
  lessonRecord?: LessonRecord;
  completed: boolean;
  progressStatus?: TeachingProgress["status"];
  hasHomeworkToday: boolean;
}

interface AlertBase {
  id: string;
  message: string;
  href: string;
  dismissible: boolean;
}

export type HomeAlert =
  | (AlertBase & { type: "behind"; subjectIds: string[] })
  | (AlertBase & { type: "topicEnd" | "chapterEnd"; subjectId: string });

/** What the home page and the daily briefing tell of the active classroom's day. */
export interface HomeTodayData extends HomeDayData, HomeAttendance {}

export interface HomeAttendance {
  absentCount: number;
  hasAttendanceSession: boolean;
}

export interface HomeDayData {
  classroomId: string;
  date: string;
  displayDate: string;
  /** True on every day off, holidays included. */
  isWeekend: boolean;
  dayEnded: boolean;
  teacherName: string;
  classroomTitle: string;
  lessons: HomeLesson[];
  completedLessons: number;
  totalLessons: number;
  hasWeeklySchedule: boolean;
  progressAlertsEnabled: boolean;
  hasAiConsent: boolean;
  alerts: HomeAlert[];
}
