import { clipAtWord, countDistinct, ITEM_MAX_CHARS } from "@/ai/prompts/prompt-texts";
import { isBehavior } from "@/roster/behavior-service";
import { subjectColorVar } from "@/shell/controls/subject-colors";
import type { PerformanceLevel } from "@/store/core/records";
import { getTodayString } from "@/store/rules/dates";
import { groupBy } from "@/store/rules/group-by";
import {
  type JalaliMonthKey,
  monthDates,
  monthRange,
  weekOfMonth,
  weekRangeLabel,
} from "@/store/rules/jalali-months";
import { calendarService } from "@/store/rules/school-calendar";
import { scoreHistogram, scoreOf, scoreStats } from "@/store/rules/scores";
import { byOldestDate } from "@/store/rules/text-order";
import { monthDataOf } from "./month-data";
import { type MonthRecords, readMonthRecords } from "./month-records";
import { PACING_STATUS_LABELS } from "./month-summary";
import { periodsOn, recordedPeriods } from "./periods";
import {
  ATTENTION_THRESHOLD,
  type LevelCounts,
  type TeacherMonthReport,
  type TeacherMonthSubject,
} from "./teacher-month-report";

const LOW_RATE = 85;
const MOST_TITLES = 5;

/** Totals are those of the whole month; what is compared with the timetable or the calendar ends with today. */
export async function loadTeacherReport(
  classroomId: string,
  month: JalaliMonthKey,
  today: string = getTodayString(),
): Promise<TeacherMonthReport> {
  const records = await readMonthRecords(classroomId, month);
  const { start, end } = monthRange(month);
  const future = today < start;
  const partial = !future && today <= end;
  const through = partial ? today : end;
  const days = future ? [] : monthDates(month, through);

  const planned = records.timetable.length ? plannedPeriods(records, days) : null;
  const subjects = subjectsOf(records, planned);
  const attendance = attendanceOf(records, month, days);
  const attention = attentionOf(records);
  const count = (status: string) => subjects.filter(({ pacing }) => pacing?.status === status).length;
  return {
    month,
    classroomId,
    grade: records.classroom?.grade ?? 0,
    studentCount: records.students.length,
    through,
    partial,
    future,
    teaching: {
      recorded: recordedPeriods(records, records.lessons),
      planned: planned && sum(planned.values()),
      topics: sum(subjects.map(({ topics }) => topics)),
      subjects,
      pacing: { behind: count("behind"), onTrack: count("onTrack"), ahead: count("ahead") },
    },
    attendance,
    assessment: assessmentOf(records, subjects),
    homework: records.homework.length,
    parentMeetings: records.meetings.length,
    notes: notesOf(records),
    activity: activityOf(records, days),
    attention,
    monthData: monthDataOf(records, month, { days: attendance.days, attention: attention.count }),
  };
}

/** Lessons that the timetable held on these days, by subject. */
function plannedPeriods(records: MonthRecords, days: readonly string[]): Map<string, number> {
  const planned = new Map<string, number>();
  for (const subjectId of days.flatMap((day) => periodsOn(records, day))) {
    planned.set(subjectId, (planned.get(subjectId) ?? 0) + 1);
  }
  return planned;
}

function subjectsOf(
  records: MonthRecords,
  planned: ReadonlyMap<string, number> | null,
): TeacherMonthSubject[] {
  const { subjects, lessons, progress, questions, exams } = records;
  const lessonsBySubject = groupBy(lessons, ({ subjectId }) => subjectId);
  const progressBySubject = new Map(progress.map((row) => [row.subjectId, row]));
  const questionsBySubject = groupBy(questions, ({ subjectId }) => subjectId);
  const examsBySubject = groupBy(exams, ({ subjectId }) => subjectId);

  const ids = new Set([...(planned?.keys() ?? []), ...lessonsBySubject.keys(), ...progressBySubject.keys()]);
  return [...ids]
    .flatMap((id) => subjects.get(id) ?? [])
    .sort((a, b) => (a.sortOrder ?? 0) - (b.sortOrder ?? 0))
    .map(({ id, name, color }) => {
      const taught = lessonsBySubject.get(id) ?? [];
      const pacing = progressBySubject.get(id);
      return {
        subjectId: id,
        name: clipAtWord(name, ITEM_MAX_CHARS.name) || "درس",
        colorVar: subjectColorVar(color),
        recorded: recordedPeriods(records, taught),
        planned: planned && (planned.get(id) ?? 0),
        topics: new Set(taught.flatMap(({ lessonContentIds }) => lessonContentIds)).size,
        // A status that only a newer version knows can't be drawn.
        pacing:
          pacing && pacing.status in PACING_STATUS_LABELS
            ? { status: pacing.status, completed: pacing.completedTopics, target: pacing.targetTopics }
            : null,
        questions: questionsBySubject.get(id)?.length ?? 0,
        exams: examsBySubject.get(id)?.length ?? 0,
      };
    });
}

function attendanceOf(
  { attendance }: MonthRecords,
  month: JalaliMonthKey,
  days: readonly string[],
): TeacherMonthReport["attendance"] {
  const count = (status: string) => attendance.filter((row) => row.status === status).length;
  const byDate = groupBy(attendance, ({ date }) => date);
  const byWeek = groupBy(attendance, ({ date }) => weekOfMonth(date));
  const lastDay = days.at(-1);
  const weeks = lastDay ? weekOfMonth(lastDay) + 1 : 0;
  return {
    days: byDate.size,
    present: count("present"),
    absent: count("absent"),
    late: count("late"),
    rate: rateOf(attendance),
    weeks: Array.from({ length: weeks }, (_, index) => {
      const rows = byWeek.get(index) ?? [];
      return {
        index,
        label: weekRangeLabel(month, index),
        rate: rateOf(rows),
        absent: rows.filter(isAbsent).length,
      };
    }),
    lowDays: [...byDate]
      .map(([date, rows]) => ({ date, rate: rateOf(rows) ?? 0 }))
      .filter(({ rate }) => rate < LOW_RATE)
      .sort(byOldestDate),
  };
}

function isAbsent({ status }: { status: string }): boolean {
  return status === "absent";
}

/** Late is there, too. */
function rateOf(rows: readonly { status: string }[]): number | null {
  if (!rows.length) return null;
  return Math.round((100 * rows.filter((row) => !isAbsent(row)).length) / rows.length);
}

function assessmentOf(
  { questions, exams, results, isScored }: MonthRecords,
  subjects: readonly TeacherMonthSubject[],
): TeacherMonthReport["assessment"] {
  const levels: LevelCounts = { veryGood: 0, good: 0, acceptable: 0, needsEffort: 0 };
  const given: PerformanceLevel[] = [
    ...questions.map(({ performanceLevel }) => performanceLevel),
    ...results.map(({ level }) => level),
  ];
  for (const level of given) levels[level] += 1;

  const scores = [...questions, ...results].map(scoreOf).filter((score) => score !== undefined);
  const stats = isScored ? scoreStats(scores) : null;
  return {
    questions: questions.length,
    exams: exams.length,
    examResults: results.length,
    levels,
    underAssessed: subjects
      .filter((subject) => subject.recorded && !subject.questions && !subject.exams)
      .map(({ name }) => name),
    ...(stats && {
      scores: { stats, histogram: scoreHistogram(scores), unscored: given.length - scores.length },
    }),
  };
}

function notesOf({ notes, dailyNotes }: MonthRecords): TeacherMonthReport["notes"] {
  const count = (wanted: string) => notes.filter(({ type }) => type === wanted).length;
  // A praise and a reproof of the same title stay apart.
  const signed = notes
    .filter((note) => isBehavior(note) && note.title?.trim())
    .map(({ type, title }) => (type === "positive" ? "+" : "-") + clipAtWord(title, ITEM_MAX_CHARS.title));
  return {
    daily: new Set(dailyNotes.map(({ date }) => date)).size,
    positive: count("positive"),
    negative: count("negative"),
    general: count("general"),
    topTitles: countDistinct(signed)
      .sort((a, b) => b.count - a.count || b.last - a.last)
      .slice(0, MOST_TITLES)
      .map(({ text, count }) => ({ title: text.slice(1), positive: text.startsWith("+"), count })),
  };
}

/** A weekend or a holiday doesn't end a run of days, and what is done on one adds to it. */
function activityOf(records: MonthRecords, days: readonly string[]): TeacherMonthReport["activity"] {
  const { attendance, lessons, questions, exams, homework, meetings, dailyNotes, notes } = records;
  const active = new Set(
    [attendance, lessons, questions, exams, homework, meetings, dailyNotes, notes].flatMap((rows) =>
      rows.map(({ date }) => date),
    ),
  );
  const activity = { activeDays: 0, schoolDays: 0, longestStreak: 0 };
  let streak = 0;
  for (const day of days) {
    const isSchoolDay = !calendarService.isSchoolDayOff(day);
    if (isSchoolDay) activity.schoolDays += 1;
    if (active.has(day)) {
      activity.activeDays += 1;
      streak += 1;
      activity.longestStreak = Math.max(activity.longestStreak, streak);
    } else if (isSchoolDay) streak = 0;
  }
  return activity;
}

function attentionOf({ questions, notes }: MonthRecords): TeacherMonthReport["attention"] {
  const signs = [
    ...questions.filter(({ performanceLevel }) => performanceLevel === "needsEffort"),
    ...notes.filter(({ type }) => type === "negative"),
  ];
  const studentIds = [...groupBy(signs, ({ studentId }) => studentId)]
    .filter(([, rows]) => rows.length >= ATTENTION_THRESHOLD)
    .sort(([, a], [, b]) => b.length - a.length)
    .map(([studentId]) => studentId);
  return { count: studentIds.length, studentIds };
}

function sum(numbers: Iterable<number>): number {
  return [...numbers].reduce((total, number) => total + number, 0);
}
