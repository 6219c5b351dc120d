import type { LessonContent, PerformanceLevel } from "@/store/core/records";

/** The level that a student reached in one objective of a lesson. */
export interface ExpectationDetail {
  key: string;
  level: PerformanceLevel;
  /** The objective. */
  text: string;
  topic: string;
  chapterNumber: number;
}

/** What a result stores the level of one objective under. */
export function expectationKey(lessonContentId: string, objectiveIndex: number): string {
  return `${lessonContentId}:${objectiveIndex}`;
}

/** Makes stored levels readable. Those whose lesson or objective no longer exists are left out. */
export function buildExpectationDetails(
  levels: Record<string, PerformanceLevel> | undefined,
  lessons: ReadonlyMap<string, LessonContent>,
): ExpectationDetail[] {
  return Object.entries(levels ?? {}).flatMap(([key, level]) => {
    // The id of a lesson may itself hold a colon.
    const [, lessonId = "", index = ""] = /^(.+):(\d+)$/.exec(key) ?? [];
    const lesson = lessons.get(lessonId);
    // A lesson that was set back to its original may have null in place of the list.
    const text = lesson?.sessionObjectives?.[Number(index)];
    if (!lesson || !text) return [];
    return [{ key, level, text, topic: lesson.topic, chapterNumber: lesson.chapterNumber }];
  });
}
