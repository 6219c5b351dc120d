import type { HomeworkLevel, LessonContent } from "@/store/core/records";
import { LEVEL_ORDER } from "@/store/rules/homework-levels";
import type { HomeworkBatchRow } from "../homework-service";

/** The homework of a level that a topic's plan proposes. Plans that a teacher has edited also hold empty ones, which count as none. */
export function suggestionOf(
  topic: LessonContent | null | undefined,
  level: HomeworkLevel,
): string | undefined {
  const text = topic?.homeworkSuggestions?.find((suggestion) => suggestion.level === level)?.text;
  return text?.trim() ? text : undefined;
}

/** All that a topic proposes, one for each level, nothing selected. */
export function suggestionEntries(topic: LessonContent): HomeworkBatchRow[] {
  return LEVEL_ORDER.flatMap((level) => {
    const title = suggestionOf(topic, level);
    if (!title) return [];
    return [{ level, title, assignedStudentIds: [], selected: false, lessonContentId: topic.id }];
  });
}
