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

/** Makes stored levels readable. Those whose lesson or objective no longer exists are left out. */
export function buildExpectationDetails(
  levels: Record<string, PerformanceLevel> | undefined,
  lessons: ReadonlyMap<string, LessonContent>,
): ExpectationDetail[] {
  return Object.entries(levels ?? {}).flatMap(([key, level]) => {
    const [lessonId = "", index = ""] = key.split(":");
    const lesson = lessons.get(lessonId);
    const text = index === "" ? undefined : lesson?.sessionObjectives[Number(index)];
    if (!lesson || !text) return [];
    return [{ key, level, text, topic: lesson.topic, chapterNumber: lesson.chapterNumber }];
  });
}
