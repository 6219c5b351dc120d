import type { PerformanceLevel, TeachingProgress } from "@/store/core/records";
import type { JalaliMonthKey } from "@/store/rules/jalali-months";
import type { ScoreStats } from "@/store/rules/scores";

/** From this many answers that need effort and negative points on, a student needs attention. */
export const ATTENTION_THRESHOLD = 3;

export type PacingStatus = TeachingProgress["status"];
export type LevelCounts = Record<PerformanceLevel, number>;

/** One classroom's month. */
export interface TeacherMonthReport {
  month: JalaliMonthKey;
  classroomId: string;
  /** 0 for a classroom that is gone. */
  grade: number;
  studentCount: number;
  /** Today while the month goes on, otherwise its last day. */
  through: string;
  /** The month goes on. */
  partial: boolean;
  future: boolean;
  teaching: {
    recorded: number;
    /** Null without a timetable. */
    planned: number | null;
    topics: number;
    subjects: TeacherMonthSubject[];
    /** Subjects by their state today. */
    pacing: Record<PacingStatus, number>;
  };
  attendance: {
    days: number;
    present: number;
    absent: number;
    late: number;
    /** Percent; null without a record. */
    rate: number | null;
    weeks: TeacherMonthWeek[];
    /** Days on which many were absent. */
    lowDays: { date: string; rate: number }[];
  };
  assessment: {
    questions: number;
    exams: number;
    examResults: number;
    levels: LevelCounts;
    /** Names of subjects that were taught without a question or an exam. */
    underAssessed: string[];
    /** Only where the class is marked out of 20 and has a score. */
    scores?: MonthScores;
  };
  homework: number;
  parentMeetings: number;
  notes: {
    /** Days with a note on the whole class. */
    daily: number;
    positive: number;
    negative: number;
    general: number;
    topTitles: { title: string; positive: boolean; count: number }[];
  };
  activity: { activeDays: number; schoolDays: number; longestStreak: number };
  attention: { count: number; studentIds: string[] };
  monthData: TeacherMonthData;
}

export interface TeacherMonthSubject {
  subjectId: string;
  name: string;
  colorVar: string;
  recorded: number;
  planned: number | null;
  topics: number;
  pacing: { status: PacingStatus; completed: number; target: number } | null;
  questions: number;
  exams: number;
}

export interface TeacherMonthWeek {
  index: number;
  /** Its days, as "۸ تا ۱۴". */
  label: string;
  rate: number | null;
  absent: number;
}

export interface MonthScores {
  stats: ScoreStats;
  /** One count for each of `SCORE_BINS`. */
  histogram: number[];
  unscored: number;
}

interface Marks {
  subject: string;
  levels: PerformanceLevel[];
  /** At the positions of the levels; only where the class is marked out of 20. */
  scores?: (number | null)[];
}

/** What a text about the month may be written from: no student's name and no note stands in it. */
export interface TeacherMonthData {
  month: JalaliMonthKey;
  grade: number;
  studentCount: number;
  attendanceDays: number;
  attendance: { present: number; absent: number; late: number };
  behavior: { positive: number; negative: number };
  behaviorTitles: string[];
  /** At least one, without the empty ones at the end. */
  weeks: { positive: number; negative: number; absent: number }[];
  questionsBySubject: Marks[];
  exams: (Marks & { title: string })[];
  lessonsBySubject: { subject: string; count: number }[];
  homeworkAssigned: number;
  studentsNeedingAttention: number;
}
