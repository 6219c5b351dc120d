import type { PerformanceLevel } from "@/store/core/records";
import { toPersianDigits } from "@/store/rules/digits";
import { monthName } from "@/store/rules/jalali-months";
import type { PacingStatus, TeacherMonthReport, TeacherMonthSubject } from "./teacher-month-report";

const NOTABLE_STREAK = 5;

export const PACING_STATUS_LABELS: Readonly<Record<PacingStatus, string>> = {
  behind: "عقب",
  onTrack: "به‌موقع",
  ahead: "جلو",
};

/** The level whose colour a state has. */
export const PACING_LEVELS: Readonly<Record<PacingStatus, PerformanceLevel>> = {
  behind: "acceptable",
  onTrack: "good",
  ahead: "veryGood",
};

export function reportHasData(report: TeacherMonthReport): boolean {
  const { teaching, attendance, assessment, homework, parentMeetings, notes } = report;
  return [
    teaching.recorded,
    attendance.days,
    assessment.questions,
    assessment.exams,
    homework,
    parentMeetings,
    notes.daily,
    notes.positive,
    notes.negative,
    notes.general,
  ].some((count) => count > 0);
}

/** The one figure that stands for the month. */
export function heroMetric({ teaching, activity }: TeacherMonthReport): { value: number; label: string } {
  const { recorded, planned } = teaching;
  if (!recorded) {
    const label = `روز فعال، از ${toPersianDigits(activity.schoolDays)} روز مدرسه`;
    return { value: activity.activeDays, label };
  }
  const ofPlan = planned ? `، از ${toPersianDigits(planned)} زنگ برنامه` : "";
  return { value: recorded, label: `زنگ تدریس ثبت شد${ofPlan}` };
}

export function monthSummarySentence(report: TeacherMonthReport): string {
  const { partial, teaching, activity } = report;
  const month = monthName(report.month);
  if (report.future) return `${month} هنوز نرسیده؛ گزارشش با اولین روزهای ماه ساخته می‌شود.`;
  if (!reportHasData(report)) {
    return partial
      ? `${month} تازه شروع شده و هنوز چیزی ثبت نشده. با اولین حضور یا تدریس، این صفحه جان می‌گیرد.`
      : `در ${month} چیزی برای این کلاس ثبت نشده است.`;
  }

  const clauses = clausesOf(report);
  const last = clauses.pop();
  const facts = clauses.length ? `${clauses.join("، ")} و ${last}` : last;
  const sentence = facts
    ? `در ${month}${partial ? " تا امروز" : ""} ${facts}.`
    : `در ${month} ${activity.activeDays} روز در دورویک کار کردی.`;
  const { behind } = teaching.pacing;
  const { longestStreak } = activity;
  const tail = behind
    ? ` ${behind} درس امروز از بودجه‌بندی عقب است.`
    : longestStreak >= NOTABLE_STREAK
      ? ` بلندترین زنجیره‌ات ${longestStreak} روز پیاپی بود.`
      : "";
  return toPersianDigits(sentence + tail);
}

function clausesOf({ teaching, attendance, assessment }: TeacherMonthReport): string[] {
  const { recorded, planned } = teaching;
  const { questions, exams } = assessment;
  const ofPlan = planned ? ` (${Math.round((100 * recorded) / planned)}٪ برنامه)` : "";
  return [
    ...(recorded ? [`${recorded} زنگ تدریس ثبت کردی${ofPlan}`] : []),
    ...(attendance.rate === null ? [] : [`حضور کلاس ${attendance.rate}٪ بود`]),
    ...(questions + exams ? [`${questions} پرسش و ${exams} آزمون گرفتی`] : []),
  ];
}

/** Whole percents that add up to 100: what rounding down leaves goes to the largest fractions. */
export function percentShares(counts: readonly number[]): number[] {
  const total = counts.reduce((sum, count) => sum + count, 0);
  if (!total) return counts.map(() => 0);
  const shares = counts.map((count) => Math.floor((100 * count) / total));
  const missing = 100 - shares.reduce((sum, share) => sum + share, 0);
  const byFraction = counts
    .map((count, index) => ({ index, fraction: (100 * count) % total }))
    .sort((a, b) => b.fraction - a.fraction);
  const raised = new Set(byFraction.slice(0, missing).map(({ index }) => index));
  return shares.map((share, index) => (raised.has(index) ? share + 1 : share));
}

/** How long the bars of the recorded and of the planned periods are, as parts of the longest. */
export function barScale(
  subjects: readonly Pick<TeacherMonthSubject, "recorded" | "planned">[],
): { fill: number; track: number }[] {
  const longest = Math.max(0, ...subjects.flatMap(({ recorded, planned }) => [recorded, planned ?? 0]));
  return subjects.map(({ recorded, planned }) => ({
    fill: longest && recorded / longest,
    track: longest && (planned ?? 0) / longest,
  }));
}

export function progressFraction(completed: number, target: number): number {
  if (target <= 0) return completed > 0 ? 1 : 0;
  return Math.min(1, completed / target);
}

/** What the chart of the periods shows. */
export function isTaughtOrPlanned({ recorded, planned }: TeacherMonthSubject): boolean {
  return recorded > 0 || (planned ?? 0) > 0;
}

/** ۱۲ از ۱۴, or ۱۲ without a timetable. */
export function periodsText({ recorded, planned }: TeacherMonthSubject): string {
  return toPersianDigits(planned === null ? recorded : `${recorded} از ${planned}`);
}

/** ۱۲ از ۱۴; in the first month, which has no goal yet, only ۱۲. */
export function pacingText({ completed, target }: Record<"completed" | "target", number>): string {
  return toPersianDigits(target ? `${completed} از ${target}` : completed);
}

export function weekName(index: number): string {
  return `هفته‌ی ${toPersianDigits(index + 1)}`;
}
