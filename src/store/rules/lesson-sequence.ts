import type { LessonContent, SessionContent } from "@/store/core/records";

/** What decides a topic's place. Rows of early versions may lack any of it. */
export type LessonPlace = Partial<
  Pick<LessonContent, "planOrder" | "teacherPlanOrder" | "pageStart" | "pageEnd" | "isChapterEnd">
>;

export function lessonOrderKey(lesson: LessonPlace): number | undefined {
  return hasTeacherOrder(lesson) ? lesson.teacherPlanOrder : lesson.planOrder;
}

/**
 * The order in which topics are taught: a negative result means that `a` comes first.
 * Among rows of which some lack an order key this is no total order, so sort from store order to get the same list every time.
 */
export function compareLessonSequence(a: LessonPlace, b: LessonPlace): number {
  const keyA = lessonOrderKey(a);
  const keyB = lessonOrderKey(b);
  if (typeof keyA === "number" && typeof keyB === "number") {
    if (keyA !== keyB) return keyA - keyB;
    const byOwner = Number(hasTeacherOrder(a)) - Number(hasTeacherOrder(b));
    if (byOwner) return byOwner;
  }
  return (
    (a.pageEnd ?? 0) - (b.pageEnd ?? 0) ||
    Number(a.isChapterEnd ?? false) - Number(b.isChapterEnd ?? false) ||
    (b.pageStart ?? 0) - (a.pageStart ?? 0)
  );
}

function hasTeacherOrder(lesson: LessonPlace): boolean {
  return typeof lesson.teacherPlanOrder === "number";
}

/** The topic taught last; of equal ones the last in the list. */
export function pickLatestBySequence<T extends LessonPlace>(lessons: readonly T[]): T | null {
  let latest: T | null = null;
  for (const lesson of lessons) {
    if (!latest || compareLessonSequence(lesson, latest) >= 0) latest = lesson;
  }
  return latest;
}

export const SESSION_CONTENT_FIELDS = [
  "topic",
  "section",
  "source",
  "pageStart",
  "pageEnd",
  "chapterNumber",
  "difficulty",
  "estimatedTime",
  "isChapterEnd",
  "isCalendarBound",
  "calendarNote",
  "sessionObjectives",
  "prerequisite",
  "teacherMaterials",
  "studentMaterials",
  "teachingMethod",
  "teachingSteps",
  "teacherNotes",
  "homeworkSuggestions",
  "examSampleQuestions",
  "media",
] as const satisfies readonly (keyof SessionContent)[];

/** A deep copy of exactly the session fields. One that an old row or snapshot lacks becomes null, so that writing the copy back clears it. */
export function pickSessionContent(from: Partial<SessionContent>): SessionContent {
  return JSON.parse(
    JSON.stringify(Object.fromEntries(SESSION_CONTENT_FIELDS.map((field) => [field, from[field] ?? null]))),
  );
}
