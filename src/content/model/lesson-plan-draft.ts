import type {
  ExamSampleQuestion,
  HomeworkSuggestion,
  SessionContent,
  StepNote,
  TeachingStep,
} from "@/store/core/records";
import { pickSessionContent } from "@/store/rules/lesson-sequence";
import { mergeChanges } from "@/store/rules/merge-changes";
import { emptyMedia } from "./media-refs";
import { HOMEWORK_LEVELS } from "./plan-labels";

/** A lesson plan while it is edited. Its keys always have the same order, because drafts are compared as texts. */
export type LessonPlanDraft = Omit<SessionContent, "source">;

type List<T> = readonly T[] | null | undefined;

const FIRST_STEPS: readonly (readonly [duration: number, title: string])[] = [
  [5, "ارزشیابی آغازین"],
  [7, "ایجاد انگیزه"],
  [15, "تدریس اصلی"],
  [10, "تمرین هدایت‌شده"],
  [5, "جمع‌بندی"],
  [3, "ارزشیابی پایانی"],
];

/** A new plan, for the session after `previous`. */
export function blankDraft(previous?: Partial<LessonPlanDraft>): LessonPlanDraft {
  const lastPage = numberOr(previous?.pageEnd, 0);
  // After a topic whose pages aren't known, page 1 would be a wrong one.
  const isPlaced = previous?.pageEnd !== 0;
  const chapterNumber = previous?.chapterNumber;
  return {
    topic: "",
    section: numberOr(previous?.section, 1),
    pageStart: isPlaced ? lastPage + 1 : 0,
    pageEnd: isPlaced ? lastPage + 2 : 0,
    chapterNumber: Number.isInteger(chapterNumber) ? numberOr(chapterNumber, 1) : 1,
    difficulty: "medium",
    estimatedTime: 45,
    isChapterEnd: false,
    isCalendarBound: false,
    calendarNote: "",
    sessionObjectives: [],
    prerequisite: "",
    teacherMaterials: [],
    studentMaterials: [],
    teachingMethod: "",
    teachingSteps: FIRST_STEPS.map(([duration, title]) => completeStep({ duration, title })),
    teacherNotes: [],
    homeworkSuggestions: normalizeHomework([]),
    examSampleQuestions: [
      { type: "short_answer", question: "", answer: "" },
      { type: "multiple_choice", question: "", answer: "", options: ["", "", "", ""] },
      { type: "true_false", question: "", answer: "" },
    ],
    media: emptyMedia(),
  };
}

/** What an old or a reverted topic lacks comes from a blank plan; an empty list stays empty. */
export function draftFromContent(content: Partial<SessionContent>): LessonPlanDraft {
  const { source: _, ...copy } = pickSessionContent(content);
  const draft: LessonPlanDraft = { ...blankDraft(), ...withoutNull(copy) };
  return {
    ...draft,
    media: { ...emptyMedia(), ...withoutNull(draft.media) },
    teachingSteps: listOf(draft.teachingSteps).map(completeStep),
    homeworkSuggestions: normalizeHomework(draft.homeworkSuggestions),
    examSampleQuestions: listOf(draft.examSampleQuestions).map((question) => ({
      ...question,
      question: question.question ?? "",
      answer: question.answer ?? "",
    })),
  };
}

/** The plan as it is stored, without what was left blank. */
export function normalizeDraft(draft: LessonPlanDraft): LessonPlanDraft {
  const copy = structuredClone(draft);
  return {
    ...copy,
    topic: trimmed(copy.topic),
    calendarNote: copy.isCalendarBound ? trimmed(copy.calendarNote) : "",
    sessionObjectives: filledTexts(copy.sessionObjectives),
    prerequisite: trimmed(copy.prerequisite),
    teacherMaterials: filledTexts(copy.teacherMaterials),
    studentMaterials: filledTexts(copy.studentMaterials),
    teachingMethod: trimmed(copy.teachingMethod),
    teachingSteps: listOf(copy.teachingSteps)
      .map(completeStep)
      .map((step) => ({
        ...step,
        title: step.title.trim(),
        description: step.description.trim(),
        notes: filledNotes(step.notes),
      })),
    teacherNotes: filledNotes(copy.teacherNotes),
    homeworkSuggestions: normalizeHomework(copy.homeworkSuggestions).map(({ level, text }) => ({
      level,
      text: text.trim(),
    })),
    examSampleQuestions: listOf(copy.examSampleQuestions)
      .filter(({ question }) => trimmed(question) !== "")
      .map(normalizeQuestion),
  };
}

/** Plans that would be stored alike have the same text. */
export function planText(draft: LessonPlanDraft): string {
  return JSON.stringify(normalizeDraft(draft));
}

/** What `draft` has changed since it `opened`, on top of what is stored by now. */
export function mergeDraft(
  draft: LessonPlanDraft,
  opened: LessonPlanDraft,
  stored: LessonPlanDraft,
): LessonPlanDraft {
  const pages = ["pageStart", "pageEnd"] as const;
  const calendar = ["isCalendarBound", "calendarNote"] as const;
  return mergeChanges(normalizeDraft(draft), normalizeDraft(opened), stored, pages, calendar);
}

/** Always the four levels in their order. */
export function normalizeHomework(list: List<HomeworkSuggestion>): HomeworkSuggestion[] {
  return HOMEWORK_LEVELS.map((level) => ({
    level,
    text: listOf(list).find((suggestion) => suggestion.level === level)?.text ?? "",
  }));
}

export function stepsDurationSum(steps: List<Pick<TeachingStep, "duration">>): number {
  return listOf(steps).reduce((sum, { duration }) => sum + numberOr(duration, 0), 0);
}

function normalizeQuestion({ type, question, answer, options, answerNote }: ExamSampleQuestion) {
  const normalized: ExamSampleQuestion = { type, question: question.trim(), answer: trimmed(answer) };
  if (type === "multiple_choice")
    normalized.options = [0, 1, 2, 3].map((index) => trimmed(listOf(options)[index]));
  if (trimmed(answerNote)) normalized.answerNote = trimmed(answerNote);
  return normalized;
}

function completeStep(step: Partial<TeachingStep>): TeachingStep {
  return {
    duration: numberOr(step.duration, 0),
    title: step.title ?? "",
    description: step.description ?? "",
    notes: [...listOf(step.notes)],
    media: [...listOf(step.media)],
  };
}

function filledNotes(notes: List<StepNote>): StepNote[] {
  return listOf(notes)
    .map(({ type, text }) => ({ type, text: trimmed(text) }))
    .filter(({ text }) => text !== "");
}

function filledTexts(texts: List<string>): string[] {
  return listOf(texts)
    .map(trimmed)
    .filter((text) => text !== "");
}

function withoutNull(fields: object) {
  return Object.fromEntries(Object.entries(fields).filter(([, value]) => value !== null));
}

function listOf<T>(value: List<T>): readonly T[] {
  return Array.isArray(value) ? value : [];
}

function trimmed(text: string | null | undefined): string {
  return (text ?? "").trim();
}

function numberOr(value: number | null | undefined, fallback: number): number {
  return typeof value === "number" && Number.isFinite(value) ? value : fallback;
}
