import { expect, test } from "vitest";
import type { ExamSampleQuestion, TeachingStep } from "@/store/core/records";
import { blankDraft, type LessonPlanDraft } from "./lesson-plan-draft";
import { validateDraft } from "./validate-draft";

const good: LessonPlanDraft = {
  ...blankDraft(),
  topic: "جمع",
  sessionObjectives: ["دانش‌آموز بتواند جمع کند"],
  homeworkSuggestions: (["general", "challenging", "creative", "group"] as const).map((level) => ({
    level,
    text: "تمرین",
  })),
  examSampleQuestions: questions(3),
};

function questions(count: number): ExamSampleQuestion[] {
  return Array.from({ length: count }, () => ({ type: "short_answer", question: "؟", answer: "!" }));
}

function choice(options: string[], answer: string): ExamSampleQuestion[] {
  return [...questions(2), { type: "multiple_choice", question: "؟", answer, options }];
}

function steps(...durations: number[]): TeachingStep[] {
  return durations.map((duration) => ({ duration, title: "", description: "", notes: [], media: [] }));
}

const four = ["الف", "ب", "پ", "ت"];

test.each<[string, Partial<LessonPlanDraft>, errors: string[], warnings: string[]]>([
  ["a complete plan", {}, [], []],
  ["no title", { topic: " " }, ["عنوان مبحث خالی است"], []],
  ["a ninth month", { section: 9 }, ["بخش سال تحصیلی باید عددی بین ۱ تا ۸ باشد"], []],
  ["pages backwards", { pageStart: 5, pageEnd: 4 }, ["صفحه‌ی پایان از صفحه‌ی شروع کوچک‌تر است"], []],
  ["no objective", { sessionObjectives: [" "] }, [], ["هیچ هدف جلسه‌ای نوشته نشده"]],
  ["no step", { teachingSteps: [] }, [], ["هیچ گام تدریسی ندارد"]],
  ["long steps", { teachingSteps: steps(20, 30) }, [], ["جمع گام‌ها ۵ دقیقه بیشتر از زمان جلسه است"]],
  ["short steps", { teachingSteps: steps(40) }, [], ["جمع گام‌ها ۵ دقیقه کمتر از زمان جلسه است"]],
  ["steps without time", { teachingSteps: steps(45, 0, 0) }, ["گامی با زمان صفر یا نامعتبر هست"], []],
  ["no homework", { homeworkSuggestions: [] }, [], ["۴ سطح تکلیف خالی است"]],
  ["no question", { examSampleQuestions: [] }, [], []],
  ["two questions", { examSampleQuestions: questions(2) }, [], ["۱ سؤال کم است (حداقل ۳)"]],
  ["six questions", { examSampleQuestions: questions(6) }, [], ["۱ سؤال بیشتر از حد مجاز (حداکثر ۵)"]],
  [
    "a missing answer after a blank question",
    {
      examSampleQuestions: [
        { type: "short_answer", question: "", answer: "" },
        { type: "short_answer", question: "؟", answer: "" },
        ...questions(2),
      ],
    },
    [],
    ["سؤال ۱ پاسخ ندارد"],
  ],
  ["a good choice", { examSampleQuestions: choice(four, "پ") }, [], []],
  [
    "three options and a foreign answer",
    { examSampleQuestions: choice(["الف", "ب", "پ", " "], "ت") },
    ["سؤال ۳: چهارگزینه‌ای باید دقیقاً چهار گزینه داشته باشد"],
    [],
  ],
  [
    "an option twice and a foreign answer",
    { examSampleQuestions: choice(["الف", "ب", "ب", "د"], "ه") },
    ["سؤال ۳: گزینه‌ی تکراری دارد", "سؤال ۳: پاسخ در میان گزینه‌ها نیست"],
    [],
  ],
])("%s", (_, fields, errors, warnings) => {
  const validation = validateDraft({ ...good, ...fields });
  expect(validation.errors.map(({ message }) => message)).toEqual(errors);
  expect(validation.warnings.map(({ message }) => message)).toEqual(warnings);
  expect(validation.isSavable).toBe(errors.length === 0);
});
