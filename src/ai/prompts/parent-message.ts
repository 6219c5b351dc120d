import type { ParentMessageType } from "@/store/core/records";
import { dropLast, type FitResult, fitToBudget, promptRoom } from "./fit-to-budget";
import { clipAtWord, dedupe, ITEM_MAX_CHARS, NO_FABRICATION_RULES } from "./prompt-texts";
import { stageAgeLine, stageTeacherFa } from "./stage-phrases";

const MAX_HIGHLIGHTS = 3;

export type HomeworkTone = "positive" | "negative" | "reminder";

const TYPE_LABELS: Readonly<Record<ParentMessageType, string>> = {
  homework: "تکلیف",
  absence: "غیبت/تأخیر",
  behavior: "رفتار",
  progress: "پیشرفت تحصیلی",
};

const TONE_LINES: Readonly<Record<HomeworkTone, string>> = {
  positive: "تشویقی — دانش‌آموز تکلیف را به‌خوبی انجام داده",
  negative: "تذکر محترمانه — تکلیف انجام‌نشده یا ناقص بوده",
  reminder: "یادآوری خنثی — صرفاً یادآوری انجام تکلیف",
};

export interface ParentMessageInput {
  messageType: ParentMessageType;
  audience: "parent" | "student";
  studentFirstName: string;
  grade?: number | undefined;
  subjectName?: string | undefined;
  homeworkTitle?: string | undefined;
  homeworkTone?: HomeworkTone | undefined;
  attendanceIssue?: "absent" | "late" | undefined;
  /** As it is shown. */
  attendanceDate?: string | undefined;
  positiveCount?: number | undefined;
  negativeCount?: number | undefined;
  /** The newest first. */
  behaviorHighlights?: readonly string[] | undefined;
  questionSummary?: string | undefined;
  examSummary?: string | undefined;
}

export function fitParentMessage(input: ParentMessageInput): FitResult<ParentMessageInput> {
  const { name, title, homeworkTitle, levels } = ITEM_MAX_CHARS;
  const clip = (text: string | undefined, max: number) => text && clipAtWord(text, max);
  const highlights = input.behaviorHighlights?.map((highlight) => clipAtWord(highlight, title));
  const short: ParentMessageInput = {
    ...input,
    studentFirstName: clipAtWord(input.studentFirstName, name),
    subjectName: clip(input.subjectName, name),
    attendanceDate: clip(input.attendanceDate, name),
    homeworkTitle: clip(input.homeworkTitle, homeworkTitle),
    questionSummary: clip(input.questionSummary, levels),
    examSummary: clip(input.examSummary, levels),
    behaviorHighlights: highlights && dedupe(highlights).slice(0, MAX_HIGHLIGHTS),
  };
  return fitToBudget(short, buildParentMessagePrompt, promptRoom("parentMessage"), [
    dropLast("عنوان رفتاری (کهنه‌ترین)", "behaviorHighlights"),
  ]);
}

function buildParentMessagePrompt(input: ParentMessageInput): string {
  const child = `«${input.studentFirstName} جان»`;
  const audience =
    input.audience === "student"
      ? `پیام را مستقیم برای خود دانش‌آموز، ${child}، بنویس: دوم‌شخص، انگار معلم با او حرف می‌زند؛ اولیا هم آن را می‌بینند.`
      : `پیام را برای اولیا درباره‌ی دانش‌آموز، ${child}، بنویس: سوم‌شخص، مثل گزارش معلم به اولیا.`;
  return `تو دستیار نوشتن پیام برای ${stageTeacherFa(input.grade)} هستی.${stageAgeLine(input.grade)}
یک پیام کوتاه، محترمانه و صمیمی بنویس. ${audience}

اطلاعات:
- نوع پیام: ${TYPE_LABELS[input.messageType]}
${detailsOf(input).join("\n")}

قوانین:
- ${NO_FABRICATION_RULES}
- پیام را با ${child} یا عبارتی به همین گرمی شروع کن، نه با «والدین گرامی».
- گرم و محترمانه بنویس؛ حتی وقتی خبر خوب نیست، هرگز تند یا سرزنش‌آمیز نه.
- حداکثر ۴ تا ۵ جمله.
- در پایان معلم را معرفی نکن؛ خودش امضا می‌کند.
- هیچ کار پیچیده‌ای پیشنهاد نده.

فقط متن پیام را بنویس — بدون توضیح، بدون گیومه، بدون هدر.`;
}

function detailsOf(input: ParentMessageInput): string[] {
  const line = (label: string, text: string | undefined) => (text ? [`- ${label}: ${text}`] : []);
  const subject = line("درس", input.subjectName);
  switch (input.messageType) {
    case "homework":
      return [
        ...subject,
        ...line("عنوان تکلیف", input.homeworkTitle),
        ...line("هدف پیام", input.homeworkTone && TONE_LINES[input.homeworkTone]),
      ];
    case "absence":
      return [
        ...subject,
        ...line("موضوع", input.attendanceIssue === "late" ? "تأخیر در ورود به کلاس" : "غیبت از کلاس"),
        ...line("تاریخ", input.attendanceDate),
      ];
    case "behavior":
      return [
        ...subject,
        ...line("رفتار مثبت ثبت‌شده", `${input.positiveCount ?? 0} مورد`),
        ...line("رفتار منفی ثبت‌شده", `${input.negativeCount ?? 0} مورد`),
        ...line("یادداشت‌های معلم", input.behaviorHighlights?.join(" / ")),
      ];
    case "progress":
      return [
        ...subject,
        ...line("پرسش‌های کلاسی اخیر", input.questionSummary),
        ...line("آزمون‌های مداد کاغذی اخیر", input.examSummary),
      ];
  }
}
