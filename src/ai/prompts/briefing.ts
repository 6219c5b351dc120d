import { dropLast, type FitResult, fitToBudget, promptRoom } from "./fit-to-budget";
import { clipAtWord, dedupe, HIGHLIGHT_K, ITEM_MAX_CHARS, NO_FABRICATION_RULES } from "./prompt-texts";
import { stageAgeLine, stageTeacherFa } from "./stage-phrases";

const MAX_SUBJECTS = 8;
const MAX_STUDENTS = 5;

export interface BriefingContext {
  grade?: number | undefined;
  /** As the home page shows it. */
  todayDate: string;
  lessonsToday: number;
  /** "ریاضی: جمع کسرها" */
  lessonTopics: readonly string[];
  behindSubjects: readonly string[];
  pendingHomework: number;
  /** Full names. */
  strugglingStudents: readonly string[];
}

export function fitBriefing(context: BriefingContext): FitResult<BriefingContext> {
  const { name, topic } = ITEM_MAX_CHARS;
  const clipped = (texts: readonly string[], max: number) =>
    dedupe(texts.map((text) => clipAtWord(text, max)));
  const short: BriefingContext = {
    ...context,
    lessonTopics: clipped(context.lessonTopics, name + topic).slice(0, HIGHLIGHT_K.briefingLessons),
    behindSubjects: clipped(context.behindSubjects, name).slice(0, MAX_SUBJECTS),
    strugglingStudents: clipped(context.strugglingStudents, 2 * name).slice(0, MAX_STUDENTS),
  };
  return fitToBudget(short, buildDailyBriefingPrompt, promptRoom("briefing"), [
    dropLast("مبحث زنگ آخر", "lessonTopics"),
    dropLast("دانش‌آموز نیازمند توجه (آخرین)", "strugglingStudents"),
    dropLast("درس عقب (آخرین)", "behindSubjects"),
  ]);
}

export function buildDailyBriefingPrompt(context: BriefingContext): string {
  const { grade, lessonTopics, behindSubjects, pendingHomework, strugglingStudents } = context;
  return [
    `تو یک دستیار هوشمند ${stageTeacherFa(grade)} هستی.${stageAgeLine(grade)}`,
    "یک خلاصه صبحگاهی برای معلم می‌سازی که او را برای روز آماده کند.",
    "",
    `اطلاعات امروز (${context.todayDate}):`,
    `- ${context.lessonsToday} درس برای امروز`,
    ...(lessonTopics.length ? [`- مباحث امروز: ${lessonTopics.join(" | ")}`] : []),
    ...(behindSubjects.length ? [`- عقب‌افتادگی در: ${behindSubjects.join("، ")}`] : []),
    ...(pendingHomework > 0 ? [`- ${pendingHomework} تکلیف امروز موعد تحویل دارند`] : []),
    ...(strugglingStudents.length
      ? [
          `- دانش‌آموزانی که اخیراً در درس‌های امروز نیاز به توجه بیشتر داشته‌اند: ${strugglingStudents.join("، ")}`,
        ]
      : []),
    "",
    "قوانین:",
    `- ${NO_FABRICATION_RULES}`,
    "- greeting: یک جمله‌ی گرم و دلگرم‌کننده به معلم که بگوید امروز چند زنگ درس دارد. نام معلم را نمی‌دانی: جایی که نام می‌آید دقیقاً {{name}} بنویس و هیچ نامی حدس نزن.",
    "- points: دو تا چهار مورد؛ هر کدام یک نکته‌ی کوتاه و کاربردی، حداکثر ۲۰ کلمه، درباره‌ی یکی از زنگ‌های امروز یا تکلیف؛ نه پاراگراف و نه آمار خشک. موردی که درباره‌ی مبحث مشخصی از امروز است با نام درس و دونقطه شروع شود.",
    "- focus: فقط وقتی در داده درسی عقب است یا دانش‌آموزی نیاز به توجه دارد، دقیقاً یک جمله‌ی سازنده و بدون قضاوت؛ وگرنه این فیلد را ننویس.",
    "- لحن دوستانه. برچسب‌زدن روی دانش‌آموز ممنوع.",
    "",
    "خروجی را فقط به‌صورت JSON زیر بده — بدون توضیح، بدون بکتیک:",
    "{",
    '  "greeting": "...",',
    '  "points": ["...", "..."],',
    '  "focus": "..."',
    "}",
  ].join("\n");
}

/** Puts the teacher's name where the model has left room for it. The text may also lack a name, and must then read well. */
export function fillTeacherName(text: string, name: string): string {
  return (
    text
      // As a function: a "$" in a name would mean something else to `replace`.
      .replace(/\{\{\s*name\s*\}\}/gi, () => name.trim())
      .replace(/\s+(?=[،,.!؛:])/g, "")
      .replace(/\s{2,}/g, " ")
      .trim()
  );
}
