import type { ReactNode } from "react";

export interface ScoreEntryProps {
  /** The student's full name, for the field's accessible name. */
  studentLabel: string;
  score: number | null;
  /** Called with null while the typed text is no valid score. */
  onScore: (score: number | null) => void;
}

/** A score out of 20 with a few ready ones beside it. Draws nothing yet. */
export function ScoreEntry(_props: ScoreEntryProps): ReactNode {
  return null;
}
