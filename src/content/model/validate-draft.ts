import type { ExamSampleQuestion } from "@/store/core/records";
import { toPersianDigits } from "@/store/rules/digits";
import { type LessonPlanDraft, normalizeHomework, stepsDurationSum } from "./lesson-plan-draft";

export interface DraftIssue {
  field: keyof LessonPlanDraft;
  /** For the teacher. */
  message: string;
  /** Of the sample question at fault, counted from 0 among those with a text. */
  question?: number;
}

export interface DraftValidation {
  /** They keep the plan from being saved; warnings don't. */
  errors: DraftIssue[];
  warnings: DraftIssue[];
  isSavable: boolean;
}

const MIN_QUESTIONS = 3;
const MAX_QUESTIONS = 5;

export function validateDraft(draft: LessonPlanDraft): DraftValidation {
  const errors: DraftIssue[] = [];
  const warnings: DraftIssue[] = [];
  const refuse = (field: DraftIssue["field"], message: string) => errors.push({ field, message });
  const warn = (field: DraftIssue["field"], message: string) => warnings.push({ field, message });

  const { section, teachingSteps: steps } = draft;
  if (isBlank(draft.topic)) refuse("topic", "عنوان مبحث خالی است");
  if (!Number.isInteger(section) || section < 1 || section > 8)
    refuse("section", "بخش سال تحصیلی باید عددی بین ۱ تا ۸ باشد");
  if (draft.pageEnd < draft.pageStart) refuse("pageEnd", "صفحه‌ی پایان از صفحه‌ی شروع کوچک‌تر است");
  if (draft.sessionObjectives.every(isBlank)) warn("sessionObjectives", "هیچ هدف جلسه‌ای نوشته نشده");

  const planned = Number.isFinite(draft.estimatedTime) ? draft.estimatedTime : 0;
  const surplus = stepsDurationSum(steps) - planned;
  const minutes = toPersianDigits(Math.abs(surplus));
  if (steps.length === 0) warn("teachingSteps", "هیچ گام تدریسی ندارد");
  else if (surplus > 0) warn("teachingSteps", `جمع گام‌ها ${minutes} دقیقه بیشتر از زمان جلسه است`);
  else if (surplus < 0) warn("teachingSteps", `جمع گام‌ها ${minutes} دقیقه کمتر از زمان جلسه است`);
  if (steps.some(({ duration }) => !Number.isFinite(duration) || duration <= 0))
    refuse("teachingSteps", "گامی با زمان صفر یا نامعتبر هست");

  const emptyLevels = normalizeHomework(draft.homeworkSuggestions).filter(({ text }) => isBlank(text)).length;
  if (emptyLevels) warn("homeworkSuggestions", `${toPersianDigits(emptyLevels)} سطح تکلیف خالی است`);

  const questions = draft.examSampleQuestions.filter(({ question }) => !isBlank(question));
  questions.forEach((question, index) => {
    const name = `سؤال ${toPersianDigits(index + 1)}`;
    const place = { field: "examSampleQuestions", question: index } as const;
    if (isBlank(question.answer)) warnings.push({ ...place, message: `${name} پاسخ ندارد` });
    for (const fault of optionFaults(question)) errors.push({ ...place, message: `${name}: ${fault}` });
  });
  const count = questions.length;
  if (count > 0 && count < MIN_QUESTIONS) {
    const missing = toPersianDigits(MIN_QUESTIONS - count);
    warn("examSampleQuestions", `${missing} سؤال کم است (حداقل ${toPersianDigits(MIN_QUESTIONS)})`);
  }
  if (count > MAX_QUESTIONS) {
    const extra = toPersianDigits(count - MAX_QUESTIONS);
    warn("examSampleQuestions", `${extra} سؤال بیشتر از حد مجاز (حداکثر ${toPersianDigits(MAX_QUESTIONS)})`);
  }
  return { errors, warnings, isSavable: errors.length === 0 };
}

function optionFaults({ type, answer, options }: ExamSampleQuestion): string[] {
  if (type !== "multiple_choice") return [];
  const filled = (options ?? []).map((option) => option.trim()).filter((option) => option !== "");
  if (filled.length !== 4) return ["چهارگزینه‌ای باید دقیقاً چهار گزینه داشته باشد"];
  const faults: string[] = [];
  if (new Set(filled).size < 4) faults.push("گزینه‌ی تکراری دارد");
  if (!filled.includes(answer.trim())) faults.push("پاسخ در میان گزینه‌ها نیست");
  return faults;
}

function isBlank(text: string): boolean {
  return text.trim() === "";
}
