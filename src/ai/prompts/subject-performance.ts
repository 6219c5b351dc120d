import { LEVEL_MAP, LEVELS } from "@/shell/controls/performance-levels";
import type { PerformanceLevel } from "@/store/core/records";
import { type DropStep, dropLast, type FitResult, fitToBudget, promptRoom } from "./fit-to-budget";
import {
  clipAtWord,
  dedupe,
  HIGHLIGHT_K,
  ITEM_MAX_CHARS,
  levelCounts,
  NO_FABRICATION_RULES,
} from "./prompt-texts";
import { stageAgeLine, stageTeacherFa } from "./stage-phrases";

const MAX_NOTES = 2;

export const PERF_LABEL: Readonly<Record<PerformanceLevel, string>> = {
  veryGood: LEVEL_MAP.veryGood.label,
  good: LEVEL_MAP.good.label,
  acceptable: LEVEL_MAP.acceptable.label,
  needsEffort: LEVEL_MAP.needsEffort.label,
};

export interface SubjectPerformanceContext {
  grade?: number | undefined;
  subjectName: string;
  overallLevel: PerformanceLevel;
  /** How often each level was given. */
  questionDistribution: Readonly<Record<PerformanceLevel, number>>;
  /** The oldest first. */
  examResults: readonly { title: string; level: PerformanceLevel }[];
  examOverview?: string | undefined;
  relevantNotes: readonly string[];
}

export function fitSubjectPerformance(
  context: SubjectPerformanceContext,
): FitResult<SubjectPerformanceContext> {
  const { name, title } = ITEM_MAX_CHARS;
  const { examResults, relevantNotes } = context;
  const isLong = examResults.length > HIGHLIGHT_K.subjectExams;
  const short: SubjectPerformanceContext = {
    ...(isLong ? withExamOverview(context) : context),
    subjectName: clipAtWord(context.subjectName, name),
    examResults: examResults
      .slice(-HIGHLIGHT_K.subjectExams)
      .map((exam) => ({ ...exam, title: clipAtWord(exam.title, title) })),
    relevantNotes: dedupe(relevantNotes.map((note) => clipAtWord(note, title))).slice(0, MAX_NOTES),
  };
  return fitToBudget(short, buildSubjectPerformancePrompt, promptRoom("subjectPerformance"), [
    dropLast("یادداشت", "relevantNotes"),
    dropOldestExam,
  ]);
}

const dropOldestExam: DropStep<SubjectPerformanceContext> = {
  label: "عنوان آزمون (کهنه‌ترین)",
  apply: (context) =>
    context.examResults.length
      ? { ...withExamOverview(context), examResults: context.examResults.slice(1) }
      : undefined,
};

/** Says of all exams in a few words what some of them would no longer tell. */
function withExamOverview(context: SubjectPerformanceContext): SubjectPerformanceContext {
  if (context.examOverview) return context;
  const levels = context.examResults.map(({ level }) => level);
  return { ...context, examOverview: `${levels.length} آزمون — ${levelCounts(levels)}` };
}

export function buildSubjectPerformancePrompt(context: SubjectPerformanceContext): string {
  const { grade, subjectName, overallLevel } = context;
  return `تو دستیار کارنامه توصیفی برای ${stageTeacherFa(grade)} هستی.${stageAgeLine(grade)}

${[`سطح کلی ${subjectName}: ${PERF_LABEL[overallLevel]}`, ...dataOf(context)].join("\n")}

دقیقاً دو جمله‌ی رسمی و روایی بنویس که عملکرد دانش‌آموز را در این درس توصیف کند:
- جمله‌ی اول: سطح او، با یک شاهد از کلاس (مانند مشارکت در پرسش‌ها یا دقت پاسخ‌ها).
- جمله‌ی دوم: آزمون‌ها یا روند پیشرفت؛ اگر آزمونی ثبت نشده، روند کلی.

ساختار (برای درک نقش داده‌ها — کپی نکن، عدد خام را عیناً تکرار نکن):
پرسش کلاسی: ۳ بار خیلی خوب، ۱ بار خوب / آزمون: فصل دوم: خوب

قوانین:
- ${NO_FABRICATION_RULES}
- لحن رسمی، مانند اسناد رسمی آموزش و پرورش؛ از او با واژه‌ی «دانش‌آموز» یاد کن.
- عددهای خام روی کارنامه هست: تکرارشان نکن، روایتشان کن.
- جامع ولی کوتاه: دو جمله و هرگز جمله‌ی سوم.
- فقط خود توصیف، بدون عنوان، نشانه‌ی فهرست یا توضیح.`;
}

function dataOf({
  questionDistribution,
  examResults,
  examOverview,
  relevantNotes,
}: SubjectPerformanceContext) {
  const questions = LEVELS.filter((level) => questionDistribution[level] > 0)
    .map((level) => `${questionDistribution[level]} بار ${PERF_LABEL[level]}`)
    .join("، ");
  const results = examResults.map(({ title, level }) => `${title}: ${PERF_LABEL[level]}`).join(" — ");
  const exams = [examOverview, examOverview && results ? `تازه‌ترین‌ها: ${results}` : results];
  return [
    ["پرسش کلاسی", questions],
    ["آزمون", exams.filter(Boolean).join("؛ ")],
    ["یادداشت", relevantNotes.join(" | ")],
  ].flatMap(([label, text]) => (text ? [`${label}: ${text}`] : []));
}
