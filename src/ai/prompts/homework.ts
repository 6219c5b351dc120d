import type { HomeworkLevel } from "@/store/core/records";
import { type FitResult, fitToBudget, promptRoom } from "./fit-to-budget";
import { clipAtWord, ITEM_MAX_CHARS, NO_FABRICATION_RULES } from "./prompt-texts";
import { gradeWordFa, stageAgeLine, stageStudentsFa, stageTeacherFa } from "./stage-phrases";

const KIND_LINES: Readonly<Record<HomeworkLevel, string>> = {
  general: "تکلیف عمومی برای کل کلاس — سطح متوسط، مناسب همه‌ی دانش‌آموزان",
  challenging: "تکلیف چالشی — یک پله سخت‌تر از تکلیف عمومی، با نیاز به فکر بیشتر، برای دانش‌آموزان قوی‌تر",
  creative: "تکلیف خلاقانه — تفکر واگرا، پیوند با زندگی روزمره، کشف‌کردن یا ساختن چیزی، بدون یک پاسخ واحد",
  group: "تکلیف گروهی — همراه با یک نفر دیگر: هم‌کلاسی، خواهر یا برادر، یا یکی از والدین؛ یادگیری با هم",
};

export interface HomeworkPromptInput {
  grade: number;
  subjectName: string;
  topic: string;
  objectivesSummary: string;
  /** The first page of the topic in the book, 0 where it isn't known. */
  currentPage: number;
  level: HomeworkLevel;
}

export function fitHomework(input: HomeworkPromptInput): FitResult<HomeworkPromptInput> {
  const short = {
    ...input,
    subjectName: clipAtWord(input.subjectName, ITEM_MAX_CHARS.name),
    topic: clipAtWord(input.topic, ITEM_MAX_CHARS.topic),
    objectivesSummary: clipAtWord(input.objectivesSummary, ITEM_MAX_CHARS.objectives),
  };
  return fitToBudget(short, buildHomeworkPrompt, promptRoom("homework"), []);
}

function buildHomeworkPrompt(input: HomeworkPromptInput): string {
  const { grade } = input;
  const students = stageStudentsFa(grade, gradeWordFa(grade));
  return `تو یک دستیار ${stageTeacherFa(grade)} هستی. یک تکلیف خانگی مناسب برای ${students} بنویس.${stageAgeLine(grade)}

قاعده:
- ${NO_FABRICATION_RULES}

اطلاعات درس:
- درس: ${input.subjectName}
- مبحث: ${input.topic}
- اهداف جلسه: ${input.objectivesSummary}${input.currentPage > 0 ? `\n- صفحه کتاب: ${input.currentPage}` : ""}
- نوع تکلیف: ${KIND_LINES[input.level]}

خروجی را فقط به صورت JSON زیر بده — بدون توضیح اضافه، بدون بکتیک، بدون پرامبل:
{"title": "عنوان کوتاه، حداکثر ده کلمه", "description": "متن کامل تکلیف برای دانش‌آموز، سه تا پنج جمله"}`;
}
