import { shieldWithNames } from "@/ai/names/name-shield";
import { dropFirst, dropLast, type FitResult, fitToBudget } from "@/ai/prompts/fit-to-budget";
import { monthLabel } from "@/ai/prompts/monthly-summary";
import {
  countDistinct,
  HIGHLIGHT_K,
  markSummary,
  NO_FABRICATION_RULES,
  TEACHER_MONTH_DATA_BUDGET,
  withCount,
} from "@/ai/prompts/prompt-texts";
import { stageAgeLine, stageTeacherFa } from "@/ai/prompts/stage-phrases";
import { toPersianDigits } from "@/store/rules/digits";
import { dayTitle } from "@/store/rules/jalali-months";
import { PACING_STATUS_LABELS } from "./month-summary";
import { ATTENTION_THRESHOLD, type TeacherMonthData, type TeacherMonthReport } from "./teacher-month-report";

const MOST_TEACHING_LINES = 12;
const MOST_LOW_DAYS = 5;

/** The class's figures in words. Without the overview a text has nothing to stand on, so only the lists get shorter. */
export interface TeacherMonthContext {
  month: string;
  overview: string;
  behaviorHighlights: string[];
  weeklyTrend: string[];
  questionLines: string[];
  examLines: string[];
}

export interface TeacherMonthAiInput {
  month: string;
  partial: boolean;
  teachingLines: string[];
  countsLine: string;
  /** Meetings and notes, which `data` doesn't count. */
  otherCount: number;
  data: TeacherMonthData;
  grade?: number;
}

export function buildTeacherMonthContext(data: TeacherMonthData): TeacherMonthContext {
  const { month, weeks, questionsBySubject, exams } = data;
  return {
    month,
    overview: overviewOf(data),
    behaviorHighlights: countDistinct(data.behaviorTitles.flatMap(withoutNames))
      .sort((a, b) => b.count - a.count || b.last - a.last)
      .slice(0, HIGHLIGHT_K.monthlyBehavior)
      .map(withCount),
    weeklyTrend:
      weeks.length > 1
        ? weeks.map(({ positive, negative, absent }, index) =>
            toPersianDigits(`هفته‌ی ${index + 1}: ${positive} مثبت، ${negative} منفی، ${absent} غیبت`),
          )
        : [],
    questionLines: [...questionsBySubject]
      .sort((a, b) => b.levels.length - a.levels.length)
      .map(
        ({ subject, levels, scores }) =>
          `${subject}: ${toPersianDigits(levels.length)} پرسش — ${markSummary(levels, scores)}`,
      ),
    examLines: exams.map(({ subject, title, levels, scores }) => {
      const shown = shieldWithNames(title, []) || "آزمون";
      return `${subject} — ${shown}: ${levels.length ? markSummary(levels, scores) : "بی نتیجه"}`;
    }),
  };
}

/** Titles are the teacher's own words, and may name a child. */
function withoutNames(signedTitle: string): string[] {
  const [, sign, written = ""] = /^(\(.+?\)) (.*)$/.exec(signedTitle) ?? [];
  const title = shieldWithNames(written, []);
  return title ? [`${sign} ${title}`] : [];
}

function overviewOf(data: TeacherMonthData): string {
  const { grade, studentCount, attendanceDays, behavior, lessonsBySubject, exams } = data;
  const { present, absent, late } = data.attendance;
  const records = present + absent + late;
  const percent = records ? Math.round((100 * (present + late)) / records) : 0;
  const lessons = lessonsBySubject.reduce((total, { count }) => total + count, 0);
  const lessonList = [...lessonsBySubject]
    .sort((a, b) => b.count - a.count)
    .map(({ subject, count }) => `${subject} ${count}`)
    .join("، ");
  const marks = markSummary(
    exams.flatMap(({ levels }) => levels),
    exams.flatMap(({ scores }) => scores ?? []),
  );
  return toPersianDigits(
    [
      `کلاس پایه‌ی ${grade}، ${studentCount} دانش‌آموز`,
      `حضور در ${attendanceDays} روز: ${percent}٪ حضور (با تأخیرها)، ${absent} غیبت، ${late} تأخیر`,
      `رفتار: ${behavior.positive} مثبت، ${behavior.negative} منفی`,
      `تدریس: ${lessons} زنگ ثبت‌شده${lessons ? ` (${lessonList})` : ""}`,
      `تکلیف: ${data.homeworkAssigned}`,
      `آزمون: ${exams.length}${marks && ` (${marks})`}`,
      `دانش‌آموزان نیازمند توجه (دست‌کم ${ATTENTION_THRESHOLD} «نیاز به تلاش بیشتر» یا رفتار منفی): ${data.studentsNeedingAttention}`,
    ].join("\n"),
  );
}

export function renderTeacherMonthBlock(
  context: TeacherMonthContext,
  budget: number = TEACHER_MONTH_DATA_BUDGET,
): FitResult<TeacherMonthContext> {
  return fitToBudget(context, blockOf, budget, [
    dropLast("عنوان رفتاری (کم‌تکرارترین)", "behaviorHighlights"),
    dropFirst("آزمون (کهنه‌ترین)", "examLines"),
    dropFirst("روند هفتگی (کهنه‌ترین هفته)", "weeklyTrend"),
    dropLast("سطر درس پرسش (کم‌پرسش‌ترین)", "questionLines"),
  ]);
}

function blockOf(context: TeacherMonthContext): string {
  const { month, overview, questionLines, examLines, weeklyTrend, behaviorHighlights } = context;
  const list = (heading: string, lines: readonly string[]) =>
    lines.length ? [[heading, ...lines].join("\n")] : [];
  return [
    `آمار کلاس در ماه ${month}:\n${overview}`,
    ...list("پرسش کلاسی به درس:", questionLines),
    ...list("آزمون‌ها:", examLines),
    ...list("روند هفتگی:", weeklyTrend),
    ...(behaviorHighlights.length ? [`رفتارهای پرتکرار: ${behaviorHighlights.join(" | ")}`] : []),
  ].join("\n\n");
}

export function buildTeacherMonthAiInput(report: TeacherMonthReport): TeacherMonthAiInput {
  const { month, partial, teaching, notes, parentMeetings, monthData } = report;
  return {
    month,
    partial,
    teachingLines: teaching.subjects
      .filter(({ recorded, planned, pacing }) => recorded || planned || pacing)
      .slice(0, MOST_TEACHING_LINES)
      .map((subject) => {
        const { name, recorded, planned, topics, pacing } = subject;
        const parts = [
          planned === null
            ? `${toPersianDigits(recorded)} زنگ`
            : `${toPersianDigits(recorded)} زنگ از ${toPersianDigits(planned)} برنامه`,
          `${toPersianDigits(topics)} مبحث`,
          ...(pacing ? [`بودجه‌بندی امروز ${PACING_STATUS_LABELS[pacing.status]}`] : []),
        ];
        return `${name}: ${parts.join("، ")}`;
      }),
    countsLine: countsLineOf(report),
    otherCount: parentMeetings + notes.daily + notes.general,
    data: monthData,
  };
}

function countsLineOf({
  parentMeetings,
  notes,
  activity,
  attendance,
  assessment,
}: TeacherMonthReport): string {
  const { activeDays, schoolDays, longestStreak } = activity;
  const { lowDays } = attendance;
  const { underAssessed } = assessment;
  const named = lowDays
    .slice(0, MOST_LOW_DAYS)
    .map(({ date }) => dayTitle(date))
    .join("، ");
  const parts = [
    `جلسه‌ی اولیا: ${parentMeetings}`,
    `یادداشت روزانه‌ی کلاس: ${notes.daily} روز`,
    `یادداشت عمومی دانش‌آموز: ${notes.general}`,
    `روزهای فعال: ${activeDays} از ${schoolDays} روز مدرسه، بلندترین زنجیره ${longestStreak} روز`,
    ...(lowDays.length ? [`روزهای حضور زیر ۸۵٪: ${lowDays.length} (${named})`] : []),
    ...(underAssessed.length ? [`درس تدریس‌شده بی پرسش و آزمون: ${underAssessed.join("، ")}`] : []),
  ];
  return toPersianDigits(`شماره‌ای دیگر: ${parts.join(" · ")}`);
}

export function buildTeacherMonthPrompt(input: TeacherMonthAiInput, block: string): string {
  const { grade, month, partial, teachingLines, countsLine } = input;
  const teaching = teachingLines.length ? `\n\nتدریس به درس:\n${teachingLines.join("\n")}` : "";
  return `تو دستیار یک ${stageTeacherFa(grade)} هستی و با خود او حرف می‌زنی: با «تو»، گرم و صمیمی، بی تعارف اداری.${stageAgeLine(grade)}
از روی آمار کلاس، کار ماه ${monthLabel(month)}${partial ? " (تا امروز)" : ""} خودش را کوتاه جمع‌بندی کن.

${block}${teaching}

${countsLine}

قوانین:
- ${NO_FABRICATION_RULES}
- فقط آمار جمع‌شده‌ی کلاس داده شده است؛ از هیچ دانش‌آموزی نام نبر و نامی نساز.
- «نقاط قوت»: دو یا سه جمله‌ی کوتاه؛ هر جمله به یک عدد همین داده تکیه کند.
- «پیشنهاد»: یک یا دو کار عملی و کوچک برای ماه بعد، از جایی که داده کمبود نشان می‌دهد (درس عقب، درس بی ارزیابی، روز کم‌حضور، …)؛ سرزنش نکن.
- «پایان»: یک جمله‌ی دلگرم‌کننده.
- عددها با ارقام فارسی.

فقط یک JSON بنویس، بی توضیح و بی گیومه‌ی کد:
{"strengths": ["…"], "suggestions": ["…"], "closing": "…"}`;
}
