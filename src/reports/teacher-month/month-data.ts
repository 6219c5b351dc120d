import { clipAtWord, ITEM_MAX_CHARS } from "@/ai/prompts/prompt-texts";
import { isBehavior } from "@/roster/behavior-service";
import type { PerformanceLevel } from "@/store/core/records";
import { groupBy } from "@/store/rules/group-by";
import { type JalaliMonthKey, weekOfMonth } from "@/store/rules/jalali-months";
import { scoreOf } from "@/store/rules/scores";
import type { MonthRecords } from "./month-records";
import { recordedPeriods } from "./periods";
import type { TeacherMonthData } from "./teacher-month-report";

const WEEKS = 5;

export function monthDataOf(
  records: MonthRecords,
  month: JalaliMonthKey,
  { days, attention }: { days: number; attention: number },
): TeacherMonthData {
  const { classroom, students, subjects, attendance, questions, exams, results, lessons, homework } = records;
  const behavior = records.notes.filter(isBehavior);
  const positive = behavior.filter(({ type }) => type === "positive");
  const negative = behavior.filter(({ type }) => type === "negative");
  const absent = attendance.filter(({ status }) => status === "absent");
  const nameOf = (subjectId: string) =>
    clipAtWord(subjects.get(subjectId)?.name ?? "", ITEM_MAX_CHARS.name) || "درس";
  const marksOf = (marks: readonly { level: PerformanceLevel; score?: number }[]) => ({
    levels: marks.map(({ level }) => level),
    ...(records.isScored && { scores: marks.map((mark) => scoreOf(mark) ?? null) }),
  });

  const inWeek = (rows: readonly { date: string }[], week: number) =>
    rows.filter(({ date }) => weekOfMonth(date) === week).length;
  const weeks = Array.from({ length: WEEKS }, (_, week) => ({
    positive: inWeek(positive, week),
    negative: inWeek(negative, week),
    absent: inWeek(absent, week),
  }));
  const lastWeek = weeks.map((week) => week.positive + week.negative + week.absent > 0).lastIndexOf(true);
  const resultsByExam = groupBy(results, ({ examId }) => examId);

  return {
    month,
    grade: classroom?.grade ?? 0,
    studentCount: students.length,
    attendanceDays: days,
    attendance: {
      present: attendance.filter(({ status }) => status === "present").length,
      absent: absent.length,
      late: attendance.filter(({ status }) => status === "late").length,
    },
    behavior: { positive: positive.length, negative: negative.length },
    behaviorTitles: behavior.map(
      ({ type, title }) =>
        `(${type === "positive" ? "مثبت" : "منفی"}) ${clipAtWord(title ?? "", ITEM_MAX_CHARS.title)}`,
    ),
    weeks: weeks.slice(0, Math.max(1, lastWeek + 1)),
    questionsBySubject: Array.from(
      groupBy(questions, ({ subjectId }) => subjectId),
      ([subjectId, rows]) => ({
        subject: nameOf(subjectId),
        ...marksOf(rows.map(({ performanceLevel, ...row }) => ({ ...row, level: performanceLevel }))),
      }),
    ),
    exams: exams.map(({ id, subjectId, title }) => ({
      subject: nameOf(subjectId),
      title: clipAtWord(title ?? "", ITEM_MAX_CHARS.title) || "آزمون",
      ...marksOf(resultsByExam.get(id) ?? []),
    })),
    lessonsBySubject: Array.from(
      groupBy(lessons, ({ subjectId }) => subjectId),
      ([subjectId, rows]) => ({ subject: nameOf(subjectId), count: recordedPeriods(records, rows) }),
    ),
    homeworkAssigned: homework.length,
    studentsNeedingAttention: attention,
  };
}
