import type { HomeworkLevel, LessonContent } from "@/store/core/records";
import type { HomeworkWithSubject } from "../homework-service";
import type { HomeworkDraft } from "./homework-draft-generator";
import { suggestionOf } from "./homework-suggestions";

/** What she has entered in the form so far. Words that she has typed are hers: no suggestion and no draft takes their place. */
export interface HomeworkEntry {
  subjectId: string;
  level: HomeworkLevel;
  /** Undefined while a suggestion of the lesson stands in the field. */
  text: string | undefined;
  isTyped: boolean;
  suggestedLevel: HomeworkLevel;
  /** Undefined while the date is the form's own, "" once she has taken it back. */
  dueDate: string | undefined;
  /** Whether faults are shown: from the first try to store it, or from a draft on. */
  isChecked: boolean;
}

export function startEntry(subjectId = "", edited?: HomeworkWithSubject): HomeworkEntry {
  return {
    subjectId: edited?.subjectId ?? subjectId,
    level: edited?.difficultyLevel ?? "general",
    text: edited?.title,
    isTyped: false,
    suggestedLevel: "general",
    dueDate: edited && (edited.dueDate ?? ""),
    isChecked: false,
  };
}

/** `topic` is the lesson that makes the suggestions. */
export function textOf(entry: HomeworkEntry, topic: LessonContent | null | undefined): string {
  return entry.text ?? suggestionOf(topic, entry.suggestedLevel) ?? "";
}

export function withText(entry: HomeworkEntry, text: string): HomeworkEntry {
  return { ...entry, text, isTyped: text !== "" };
}

export function withSubject(entry: HomeworkEntry, subjectId: string): HomeworkEntry {
  return {
    ...entry,
    subjectId,
    suggestedLevel: "general",
    text: entry.isTyped ? entry.text : undefined,
    isChecked: false,
  };
}

export function withLevel(
  entry: HomeworkEntry,
  level: HomeworkLevel,
  topic: LessonContent | null | undefined,
): HomeworkEntry {
  const isSuggested = !entry.isTyped && suggestionOf(topic, level) !== undefined;
  return { ...entry, level, ...(isSuggested && { suggestedLevel: level, text: undefined }) };
}

export function withDraft(entry: HomeworkEntry, { title, description }: HomeworkDraft): HomeworkEntry {
  const parts = [entry.isTyped && entry.text, title, description];
  return { ...entry, text: parts.filter(Boolean).join("\n\n"), isChecked: true };
}
