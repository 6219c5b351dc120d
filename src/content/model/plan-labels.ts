import type {
  ExamQuestionType,
  HomeworkLevel,
  LessonMedia,
  SessionContent,
  StepNoteType,
} from "@/store/core/records";
import { LEVEL_META, LEVEL_ORDER } from "@/store/rules/homework-levels";

/** What the parts of a lesson plan are called, on the screens and in the text files of a curriculum office. */

export const DIFFICULTY_LABEL: Record<SessionContent["difficulty"], string> = {
  easy: "آسان",
  medium: "متوسط",
  hard: "سخت",
};

export const HOMEWORK_LEVELS = LEVEL_ORDER;

export const HOMEWORK_LABEL: Record<HomeworkLevel, string> = {
  general: LEVEL_META.general.label,
  challenging: LEVEL_META.challenging.label,
  creative: LEVEL_META.creative.label,
  group: LEVEL_META.group.label,
};

export const EXAM_QUESTION_TYPES: readonly ExamQuestionType[] = [
  "short_answer",
  "multiple_choice",
  "true_false",
  "fill_blank",
  "matching",
  "descriptive",
];

export const EXAM_TYPE_LABEL: Record<ExamQuestionType, string> = {
  short_answer: "پاسخ کوتاه",
  multiple_choice: "چهارگزینه‌ای",
  true_false: "درست / نادرست",
  fill_blank: "جای خالی",
  matching: "جور کردنی",
  descriptive: "تشریحی",
};

export function stepNoteTypes(): StepNoteType[] {
  return [
    "safety",
    "planB",
    "differentiation",
    "praise",
    "pause",
    "rationale",
    "misconception",
    "assessment",
    "preparation",
    "sessionNote",
    "background",
  ];
}

export const STEP_NOTE_LABEL: Record<StepNoteType, string> = {
  safety: "ایمنی",
  planB: "طرح جایگزین",
  differentiation: "تفاوت‌های فردی",
  praise: "تحسین",
  pause: "زمان انتظار",
  rationale: "چرایی",
  misconception: "کج‌فهمی رایج",
  assessment: "ارزشیابی",
  preparation: "آماده‌سازی پیش از جلسه",
  sessionNote: "نکته‌ی جلسه",
  background: "دانش پس‌زمینه",
};

/** Notes of these types are read before the session. */
export const SESSION_LEVEL_NOTE_TYPES: readonly StepNoteType[] = ["preparation", "sessionNote"];

type MediaBucket = keyof LessonMedia;

/** The order in which a session's media are shown. */
export const MEDIA_BUCKETS: readonly MediaBucket[] = [
  "teacherVideos",
  "studentVideos",
  "worksheet",
  "examFile",
  "bookPage",
  "interactiveExam",
];

export const MEDIA_BUCKET_LABEL: Record<MediaBucket, string> = {
  teacherVideos: "ویدیوهای روش تدریس (برای معلم)",
  studentVideos: "ویدیوهای آموزشی (برای دانش‌آموز)",
  worksheet: "کاربرگ",
  examFile: "فایل آزمون",
  bookPage: "تصویر صفحه‌ی کتاب",
  interactiveExam: "آزمون تعاملی",
};

export const PLAN_UNPUBLISHED = "برای این مبحث هنوز طرح درسی منتشر نشده";
