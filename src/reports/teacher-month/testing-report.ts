import type { TeacherMonthReport } from "./teacher-month-report";

export type ReportChanges = {
  [Field in keyof TeacherMonthReport]?: TeacherMonthReport[Field] extends object
    ? Partial<TeacherMonthReport[Field]>
    : TeacherMonthReport[Field];
};

/** For tests: Aban 1405 of a class in which nothing happened, but for the changes. */
export function emptyReport(changes: ReportChanges = {}): TeacherMonthReport {
  const month = "1405-08";
  return {
    month,
    classroomId: "class",
    grade: 5,
    studentCount: 30,
    through: "2026-11-21",
    partial: false,
    future: false,
    homework: 0,
    parentMeetings: 0,
    ...changes,
    teaching: {
      recorded: 0,
      planned: null,
      topics: 0,
      subjects: [],
      pacing: { behind: 0, onTrack: 0, ahead: 0 },
      ...changes.teaching,
    },
    attendance: {
      days: 0,
      present: 0,
      absent: 0,
      late: 0,
      rate: null,
      weeks: [],
      lowDays: [],
      ...changes.attendance,
    },
    assessment: {
      questions: 0,
      exams: 0,
      examResults: 0,
      levels: { veryGood: 0, good: 0, acceptable: 0, needsEffort: 0 },
      underAssessed: [],
      ...changes.assessment,
    },
    notes: { daily: 0, positive: 0, negative: 0, general: 0, topTitles: [], ...changes.notes },
    activity: { activeDays: 0, schoolDays: 0, longestStreak: 0, ...changes.activity },
    attention: { count: 0, studentIds: [], ...changes.attention },
    monthData: {
      month,
      grade: 5,
      studentCount: 30,
      attendanceDays: 0,
      attendance: { present: 0, absent: 0, late: 0 },
      behavior: { positive: 0, negative: 0 },
      behaviorTitles: [],
      weeks: [{ positive: 0, negative: 0, absent: 0 }],
      questionsBySubject: [],
      exams: [],
      lessonsBySubject: [],
      homeworkAssigned: 0,
      studentsNeedingAttention: 0,
      ...changes.monthData,
    },
  };
}
