import type { HomeworkLevel, LessonContent } from "@/store/core/records";

/** The homework of a level that a topic's plan proposes. Plans that a teacher has edited also hold empty ones, which count as none. */
export function suggestionOf(
  topic: LessonContent | null | undefined,
  level: HomeworkLevel,
): string | undefined {
  const text = topic?.homeworkSuggestions?.find((suggestion) => suggestion.level === level)?.text;
  return text?.trim() ? text : undefined;
}
