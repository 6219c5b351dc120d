import type { LessonContent } from "@/store/core/records";

export interface HomeworkSuggestionSheetProps {
  open: boolean;
  subjectId: string;
  subjectName: string;
  /** The topic that was just recorded. */
  content: LessonContent | null;
  /** The second topic of a catch-up session. */
  secondaryContent?: LessonContent;
  /** Also called by whatever else closes the sheet. */
  onSkip: () => void;
  onCreated: (homeworkIds: string[]) => void;
}

/** Offers homework for the lesson that was just recorded. */
export function HomeworkSuggestionSheet(_: HomeworkSuggestionSheetProps) {
  return null;
}
