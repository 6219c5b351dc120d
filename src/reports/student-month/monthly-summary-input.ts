import type { MonthlySummaryInput } from "@/ai/prompts/monthly-summary";
import {
  clipAtWord,
  countDistinct,
  HIGHLIGHT_K,
  ITEM_MAX_CHARS,
  levelCounts,
  markSummary,
  withCount,
} from "@/ai/prompts/prompt-texts";
import { POINT_TEXTS } from "@/roster/behavior-service";
import { getPerformanceLabel, LEVELS } from "@/shell/controls/performance-levels";
import { addDays, parseDateLocal, toDateString } from "@/store/rules/dates";
import { toPersianDigits } from "@/store/rules/digits";
import { formatScore, scoreStats } from "@/store/rules/scores";
import { byOldestDate } from "@/store/rules/text-order";
import { levelMean, levelOfMean } from "../mean-level";
import {
  type AttendanceHalf,
  type BehaviorRow,
  meanOf,
  type OralRow,
  type PreviousMonth,
  type StudentMonthReport,
} from "./student-month-report";

const TREND_WORDS = { better: "بهتر شده", worse: "افت کرده", steady: "تقریباً ثابت" } as const;
const NO_COMPARISON = "مقایسه با ماه قبل ممکن نیست (داده‌ی کم)";
const SCORE_THRESHOLD = 1;
const LEVEL_THRESHOLD = 0.35;
/** Fewer say nothing about a month. */
const MIN_COMPARED = 2;
const MIN_HALF_DAYS = 3;
const MIN_PREVIOUS_DAYS = 5;
const MIN_BEHAVIOR_NOTES = 4;

interface Mean {
  count: number;
  mean: number;
}

/** Puts a month in short Persian lines. Every trend is computed here: the model only has to quote it. */
export function buildMonthlySummaryInput(
  report: StudentMonthReport,
  { parentNote }: { parentNote?: boolean } = {},
): MonthlySummaryInput {
  const { behavior, attendance, oralParticipation, exams, previous } = report;
  const oralOf = (subjectId: string) => previous?.oral.find((row) => row.subjectId === subjectId);
  const questionCount = oralParticipation.reduce((sum, { total }) => sum + total, 0);
  return {
    studentName: report.studentName,
    month: report.month,
    positiveCount: behavior.positiveCount,
    negativeCount: behavior.negativeCount,
    ...behaviorTexts(behavior.notes),
    ...optional("behaviorPrevious", previousBehavior(previous)),
    absences: attendance.absences,
    lateCount: attendance.lateCount,
    ...attendanceTexts(attendance, previous),
    questionSummaries: oralParticipation.map((row) => questionLine(row, oralOf(row.subjectId))),
    ...examTexts(exams, previous),
    dataPoints: questionCount + exams.length + behavior.positiveCount + behavior.negativeCount,
    ...(parentNote && { parentNote }),
  };
}

function optional<Name extends string>(name: Name, text: string | undefined): { [Key in Name]?: string } {
  return text ? ({ [name]: text } as { [Key in Name]?: string }) : {};
}

function trendOf(previous: number, current: number, threshold: number): string {
  // Fractions: a rise by exactly the threshold may come out a hair below it.
  const change = current - previous;
  if (change >= threshold - 1e-9) return TREND_WORDS.better;
  return change <= 1e-9 - threshold ? TREND_WORDS.worse : TREND_WORDS.steady;
}

function isComparable(previous: Mean | undefined, current: Mean): previous is Mean {
  return previous !== undefined && Math.min(previous.count, current.count) >= MIN_COMPARED;
}

function scoreTrendText(previous: Mean | undefined, current: Mean): string {
  if (!isComparable(previous, current)) return NO_COMPARISON;
  // Compared as they are written, or the word could contradict the figures beside it.
  const [from, to] = [toHundredths(previous.mean), toHundredths(current.mean)];
  const word = trendOf(from, to, SCORE_THRESHOLD);
  return `نسبت به ماه قبل ${word} (میانگین ${formatScore(from)} ← ${formatScore(to)})`;
}

function toHundredths(mean: number): number {
  return Math.floor(mean * 100 + 0.5 + 1e-6) / 100;
}

function levelTrendText(previous: Mean | undefined, current: Mean): string {
  if (!isComparable(previous, current)) return NO_COMPARISON;
  const word = trendOf(previous.mean, current.mean, LEVEL_THRESHOLD);
  const [from, to] = [previous, current].map(({ mean }) => getPerformanceLabel(levelOfMean(mean)));
  return `نسبت به ماه قبل ${word} (سطح میانگین «${from}» ← «${to}»)`;
}

function scoreMeanOf(row: { scoreMean?: number; scoreCount?: number } | undefined): Mean | undefined {
  if (row?.scoreMean === undefined || row.scoreCount === undefined) return undefined;
  return { mean: row.scoreMean, count: row.scoreCount };
}

function levelMeanOf(count: number | undefined, mean: number | undefined): Mean | undefined {
  return count === undefined || mean === undefined ? undefined : { count, mean };
}

function questionLine(row: OralRow, previous: PreviousMonth["oral"][number] | undefined): string {
  const { total, distribution, scores = [] } = row;
  const name = clipAtWord(row.subjectName, ITEM_MAX_CHARS.name);
  const stats = scoreStats(scores);
  if (!stats) {
    const counts = LEVELS.filter((level) => distribution[level] > 0).map(
      (level) => `${toPersianDigits(distribution[level])} بار ${getPerformanceLabel(level)}`,
    );
    const levels = LEVELS.flatMap((level) => Array.from({ length: distribution[level] }, () => level));
    const trend = levelTrendText(levelMeanOf(previous?.total, previous?.levelMean), {
      count: total,
      mean: levelMean(levels) ?? 0,
    });
    return `${name}: ${counts.join("، ")}؛ ${trend}`;
  }
  const unscored = total - scores.length;
  return [
    `${name}: ${toPersianDigits(scores.length)} پرسش — میانگین ${formatScore(stats.average)} از ۲۰، کمینه ${formatScore(stats.min)}`,
    ...(unscored > 0 ? [`${toPersianDigits(unscored)} پرسش بی نمره`] : []),
    scoreTrendText(scoreMeanOf(previous), { count: scores.length, mean: meanOf(scores) }),
  ].join("؛ ");
}

function examTexts(
  rows: StudentMonthReport["exams"],
  previous: PreviousMonth | undefined,
): Pick<MonthlySummaryInput, "examOverview" | "examTrend" | "examSummaries"> {
  if (!rows.length) return { examSummaries: [] };
  const exams = [...rows].sort(byOldestDate);
  const levels = exams.map(({ level }) => level);
  const scores = exams.flatMap(({ score }) => score ?? []);
  const marks = scores.length
    ? markSummary(
        levels,
        exams.map(({ score }) => score),
      )
    : levelCounts(levels);
  const trend = scores.length
    ? scoreTrendText(scoreMeanOf(previous?.exams), { count: scores.length, mean: meanOf(scores) })
    : levelTrendText(levelMeanOf(previous?.exams.count, previous?.exams.levelMean), {
        count: exams.length,
        mean: levelMean(levels) ?? 0,
      });
  return {
    examOverview: `${toPersianDigits(exams.length)} آزمون — ${marks}`,
    ...(previous && { examTrend: trend }),
    examSummaries: exams.slice(-HIGHLIGHT_K.monthlyExams).map(({ examTitle, score, level }) => {
      const mark = score === undefined ? getPerformanceLabel(level) : `${formatScore(score)} از ۲۰`;
      return `${clipAtWord(examTitle, ITEM_MAX_CHARS.title)}: ${mark}`;
    }),
  };
}

function behaviorTexts(
  rows: readonly BehaviorRow[],
): Pick<MonthlySummaryInput, "behaviorHighlights" | "unexplainedBehavior" | "behaviorTrend"> {
  const notes = [...rows].sort(byOldestDate);
  const explained = notes.flatMap((note) => {
    const explanation = explanationOf(note);
    if (!explanation) return [];
    const tone = note.type === "positive" ? "مثبت" : "منفی";
    return [`(${tone}) ${clipAtWord(explanation, ITEM_MAX_CHARS.title)}`];
  });
  const behaviorHighlights = countDistinct(explained)
    .sort((a, b) => b.count - a.count || b.last - a.last)
    .slice(0, HIGHLIGHT_K.monthlyBehavior)
    .map(withCount);
  const unexplainedBehavior = notes.length - explained.length;
  return {
    behaviorHighlights,
    ...(unexplainedBehavior > 0 && behaviorHighlights.length > 0 && { unexplainedBehavior }),
    ...optional("behaviorTrend", behaviorTrend(notes)),
  };
}

/** Empty for a point that was given with one tap. */
function explanationOf({ reason, title }: BehaviorRow): string {
  if (reason) return reason;
  const text = title?.trim() ?? "";
  return Object.values(POINT_TEXTS).some((point) => point.title === text) ? "" : text;
}

/** The first week against the last, once the notes reach over two. */
function behaviorTrend(notes: readonly BehaviorRow[]): string | undefined {
  const dated = notes.filter(({ date }) => /^\d{4}-\d\d-\d\d/.test(date));
  const first = dated[0]?.date.slice(0, 10);
  const last = dated.at(-1)?.date.slice(0, 10);
  if (dated.length < MIN_BEHAVIOR_NOTES || !first || !last || shiftDay(first, 13) > last) return undefined;
  const firstWeek = dated.filter(({ date }) => date.slice(0, 10) <= shiftDay(first, 6));
  const lastWeek = dated.filter(({ date }) => date.slice(0, 10) >= shiftDay(last, -6));
  return `هفته‌ی اول ${behaviorCounts(firstWeek)}؛ هفته‌ی آخر ${behaviorCounts(lastWeek)}`;
}

function shiftDay(day: string, days: number): string {
  return toDateString(addDays(parseDateLocal(day), days));
}

function behaviorCounts(notes: readonly BehaviorRow[]): string {
  const positive = notes.filter(({ type }) => type === "positive").length;
  return countsText(positive, notes.length - positive);
}

function countsText(positive: number, negative: number): string {
  return toPersianDigits(`${positive} مثبت و ${negative} منفی`);
}

function previousBehavior(previous: PreviousMonth | undefined): string | undefined {
  if (!previous) return undefined;
  const { positiveCount, negativeCount } = previous.behavior;
  return positiveCount + negativeCount > 0 ? countsText(positiveCount, negativeCount) : undefined;
}

function attendanceTexts(
  { absences, lateCount, recordedDays, halves }: StudentMonthReport["attendance"],
  previous: PreviousMonth | undefined,
): Pick<MonthlySummaryInput, "attendanceLine" | "attendanceTrend"> {
  if (recordedDays === undefined) {
    return { attendanceLine: toPersianDigits(`${absences} غیبت، ${lateCount} تأخیر`) };
  }
  if (!recordedDays) return { attendanceLine: "حضوروغیاب این ماه ثبت نشده" };
  const present = recordedDays - absences - lateCount;
  const trend: string[] = [];
  if (
    halves &&
    Math.min(halves.first.days, halves.second.days) >= MIN_HALF_DAYS &&
    absences + lateCount >= 2
  ) {
    trend.push(`نیمه‌ی اول ماه ${missed(halves.first)}؛ نیمه‌ی دوم ${missed(halves.second)}`);
  }
  if (previous && previous.attendance.recordedDays >= MIN_PREVIOUS_DAYS) {
    const { attendance } = previous;
    trend.push(`ماه قبل ${missed(attendance)} در ${attendance.recordedDays} روز ثبت‌شده`);
  }
  return {
    attendanceLine: toPersianDigits(
      `${recordedDays} روز ثبت‌شده: ${present} حاضر، ${absences} غیبت، ${lateCount} تأخیر`,
    ),
    ...optional("attendanceTrend", toPersianDigits(trend.join("؛ "))),
  };
}

function missed({ absences, lateCount }: Omit<AttendanceHalf, "days">): string {
  return `${absences} غیبت و ${lateCount} تأخیر`;
}
