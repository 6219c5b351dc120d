import type { DayLesson } from "./day-lesson";

export interface EndOfDayRow {
  subjectId: string;
  subjectName: string;
  kind: "recorded" | "no-content" | "tickable";
  topicTitle: string | null;
  lessonContentIds: string[];
  /** Whether both topics of a catch-up session are recorded together. */
  isMerged: boolean;
}

/** What closing the day offers to record. */
export function buildEndOfDayRows(
  lessons: readonly DayLesson[],
  recordedSubjectIds: ReadonlySet<string>,
): EndOfDayRow[] {
  return lessons.map(({ subjectId, subjectName, content, mergedSession, secondaryContent }) => {
    const row = { subjectId, subjectName, lessonContentIds: [], isMerged: false };
    if (recordedSubjectIds.has(subjectId)) {
      return { ...row, kind: "recorded", topicTitle: content?.topic ?? null };
    }
    if (!content) return { ...row, kind: "no-content", topicTitle: null };
    const second = mergedSession && secondaryContent;
    return {
      ...row,
      kind: "tickable",
      topicTitle: content.topic,
      lessonContentIds: second ? [content.id, second.id] : [content.id],
      isMerged: second !== undefined,
    };
  });
}
