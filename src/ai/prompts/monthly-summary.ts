import { teacherNounFa } from "@/roster/teacher-noun";
import { JALALI_MONTHS } from "@/store/rules/dates";
import { toPersianDigits } from "@/store/rules/digits";
import { isSecondaryGrade } from "@/store/rules/grades";
import { ANALYSIS_HEADINGS } from "./monthly-analysis";
import { NO_FABRICATION_RULES } from "./prompt-texts";
import { stageAgeLine, stageTeacherFa } from "./stage-phrases";

const FEW_DATA_POINTS = 3;

/** One student's month, as far as the prompt tells it. */
export interface MonthlySummaryInput {
  grade?: number | undefined;
  studentName: string;
  /** The Jalali month, as "1405-07". */
  month: string;
  positiveCount: number;
  negativeCount: number;
  behaviorHighlights: readonly string[];
  behaviorPrevious?: string | undefined;
  behaviorTrend?: string | undefined;
  /** Behaviour points without a reason. */
  unexplainedBehavior?: number | undefined;
  absences: number;
  lateCount: number;
  /** In place of the two counts. */
  attendanceLine?: string | undefined;
  attendanceTrend?: string | undefined;
  /** One line for each subject. */
  questionSummaries: readonly string[];
  examOverview?: string | undefined;
  examSummaries: readonly string[];
  examTrend?: string | undefined;
  /** How many records of lessons and behaviour the month has. */
  dataPoints?: number | undefined;
  /** Whether the analysis ends with a note for the parents. */
  parentNote?: boolean | undefined;
}

/** مهر ۱۴۰۵. A text that names no month comes back as it is. */
export function monthLabel(monthKey: string): string {
  const [, year, month] = /^(\d{4})-(\d{1,2})$/.exec(monthKey.trim()) ?? [];
  const name = JALALI_MONTHS[Number(month) - 1];
  return year && name ? `${name} ${toPersianDigits(year)}` : monthKey;
}

export function buildMonthlySummaryPrompt(input: MonthlySummaryInput): string {
  const { grade, studentName, dataPoints, parentNote } = input;
  const teacher = teacherNounFa(grade);
  const fewData =
    dataPoints !== undefined && dataPoints < FEW_DATA_POINTS
      ? `\n⚠️ داده‌ی این ماه کم است (${toPersianDigits(dataPoints)} ثبت درسی یا رفتاری). این داده برای تحلیل کافی نیست: در هر بخش صادقانه بگو که داده کم است و چه چیزی را نمی‌شود گفت؛ روندی حدس نزن و نساز؛ پیشنهادها درباره‌ی ثبت منظم‌تر و پیگیری آرام باشد.\n`
      : "";
  return `تو دستیار ${stageTeacherFa(grade)} هستی و با خود ${teacher} حرف می‌زنی: با «تو»، محترمانه، روشن و بی تعارف اداری.${stageAgeLine(grade)}
از روی داده‌ی ثبت‌شده، ماه ${monthLabel(input.month)} دانش‌آموزی به نام ${studentName} را **تحلیل** کن؛ خواندن عددها از رو کافی نیست.

داده‌ی این ماه:
${dataOf(input).join("\n")}
${fewData}
قوانین:
- ${NO_FABRICATION_RULES}
- هر نکته بر یک شاهد از همین داده تکیه کند (یک عدد، نام یک درس یا دلیل ثبت‌شده‌ی یک رفتار) و شاهد کوتاه در همان جمله بیاید.
- روندها از پیش حساب شده‌اند: همان‌ها را نقل کن، نه حساب کن و نه حدس بزن. جایی که داده می‌گوید «مقایسه ممکن نیست»، هیچ روندی ننویس.
- به دانش‌آموز برچسب نزن («تنبل»، «بی‌انضباط»، «ضعیف»): رفتار و نتیجه را توصیف کن، نه خود او را.
- از انجام‌دادن یا ندادن تکلیف، دلیل غیبت‌ها و وضع خانواده فقط وقتی بگو که در داده آمده باشد.
- پیشنهادها عملی و کوچک باشند، هر کدام برای ${teacher} یا برای خانواده، و هرگز سرزنش‌آمیز نه.
- عددها با ارقام فارسی. حداکثر ${parentNote ? "۱۸۰" : "۱۳۰"} کلمه برای کل پاسخ.

فقط همین قالب را بنویس: هر عنوان تنها در یک خط، بی مارکداون، بی توضیح اضافه و بی گیومه:
${ANALYSIS_HEADINGS.strengths}:
- (یک تا سه مورد)
${ANALYSIS_HEADINGS.needs}:
- (یک تا سه مورد؛ جایی که داده کمبود یا افت نشان می‌دهد)
${ANALYSIS_HEADINGS.trend}:
(یک یا دو جمله: بهتر، بدتر یا ثابت نسبت به ماه قبل، تنها از روی روندهای بالا)
${ANALYSIS_HEADINGS.suggestions}:
- (دو یا سه پیشنهاد عملی)${parentNote ? parentNoteFor(studentName) : ""}`;
}

function parentNoteFor(studentName: string): string {
  return `
${ANALYSIS_HEADINGS.parents}:
(سه یا چهار جمله‌ی مؤدبانه و رسمی خطاب به اولیای دانش‌آموز که با «اولیای محترم ${studentName}» شروع شود؛ با یک نکته‌ی مثبت و یک درخواست ساده برای خانه، بی عدد و جدول)`;
}

function dataOf(input: MonthlySummaryInput): string[] {
  const { positiveCount, negativeCount, behaviorHighlights, absences, lateCount } = input;
  const hasBehavior = positiveCount || negativeCount || behaviorHighlights.length;
  const behavior = `${toPersianDigits(positiveCount)} مورد مثبت، ${toPersianDigits(negativeCount)} مورد منفی`;
  const attendance = `${toPersianDigits(absences)} غیبت، ${toPersianDigits(lateCount)} تأخیر`;
  const exams = examsOf(input);
  return [
    `رفتار: ${hasBehavior ? behavior : "این ماه رفتاری ثبت نشده"}`,
    ...line("رفتار ماه قبل", input.behaviorPrevious),
    ...line("روند رفتار در همین ماه", input.behaviorTrend),
    ...line("دلیل‌های ثبت‌شده‌ی رفتار", behaviorHighlights.join(" | ")),
    ...(input.unexplainedBehavior
      ? [`${toPersianDigits(input.unexplainedBehavior)} مورد رفتار بی دلیل نوشته‌شده ثبت شده`]
      : []),
    `حضور و غیاب: ${input.attendanceLine || attendance}`,
    ...line("روند حضور", input.attendanceTrend),
    questionsOf(input),
    `آزمون‌های مداد کاغذی: ${exams || "این ماه ثبت نشده"}`,
    ...(exams ? line("روند آزمون‌ها", input.examTrend) : []),
  ];
}

function line(label: string, text: string | undefined): string[] {
  return text ? [`${label}: ${text}`] : [];
}

function questionsOf({ grade, questionSummaries }: MonthlySummaryInput): string {
  if (!questionSummaries.length) return "پرسش‌های کلاسی: این ماه ثبت نشده";
  const scale = isSecondaryGrade(grade) ? "؛ نمره‌ها از ۲۰" : "";
  return [`پرسش‌های کلاسی (به تفکیک درس${scale}):`, ...questionSummaries.map((each) => `  • ${each}`)].join(
    "\n",
  );
}

function examsOf({ examOverview, examSummaries }: MonthlySummaryInput): string {
  const exams = examSummaries.join(" — ");
  if (!examOverview) return exams;
  return exams ? `${examOverview}؛ تازه‌ترین‌ها: ${exams}` : examOverview;
}
