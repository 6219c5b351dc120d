import type { Exam, LessonContent, PerformanceLevel, RatedObjective } from "@/store/core/records";

/** The level that a student reached in one objective of a lesson. */
export interface ExpectationDetail extends RatedObjective {
  key: string;
  level: PerformanceLevel;
}

/** What a result stores the level of one objective under. */
export function expectationKey(lessonContentId: string, objectiveIndex: number): string {
  return `${lessonContentId}:${objectiveIndex}`;
}

/** Makes stored levels readable. Earlier exams don't hold their objectives: those whose lesson or objective no longer exists are left out. */
export function buildExpectationDetails(
  levels: Record<string, PerformanceLevel> | undefined,
  lessons: ReadonlyMap<string, LessonContent>,
  objectives: Exam["objectives"] = {},
): ExpectationDetail[] {
  return Object.entries(levels ?? {}).flatMap(([key, level]) => {
    const rated = objectives[key] ?? findObjective(key, lessons);
    return rated ? [{ key, level, ...rated }] : [];
  });
}

function findObjective(key: string, lessons: ReadonlyMap<string, LessonContent>): RatedObjective | undefined {
  // The id of a lesson may itself hold a colon.
  const [, lessonId = "", index = ""] = /^(.+):(\d+)$/.exec(key) ?? [];
  const lesson = lessons.get(lessonId);
  // A lesson that was set back to its original may have null in place of the list.
  const text = lesson?.sessionObjectives?.[Number(index)];
  return lesson && text ? { text, topic: lesson.topic, chapterNumber: lesson.chapterNumber } : undefined;
}
