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
  /** The last draft, which may stand among her own words. */
  draft: string;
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
    draft: "",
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
  if (subjectId === entry.subjectId) return entry;
  const ownWords = ownText(entry).replace(entry.draft, "").trim();
  return {
    ...entry,
    subjectId,
    suggestedLevel: "general",
    text: ownWords || undefined,
    isTyped: ownWords !== "",
    draft: "",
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

/** It takes the place of the last draft. One that she has changed is hers and stays above it. */
export function withDraft(entry: HomeworkEntry, { title, description }: HomeworkDraft): HomeworkEntry {
  const draft = joined(title, description);
  const own = ownText(entry);
  const hasLastDraft = entry.draft !== "" && own.includes(entry.draft);
  const text = hasLastDraft ? own.replace(entry.draft, () => draft) : joined(own, draft);
  return { ...entry, text, draft, isChecked: true };
}

function ownText({ text = "", isTyped }: HomeworkEntry): string {
  return isTyped ? text : "";
}

function joined(...parts: string[]): string {
  return parts.filter(Boolean).join("\n\n");
}
