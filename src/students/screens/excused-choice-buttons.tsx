import type { ReactNode } from "react";

export interface ExcusedChoiceButtonsProps {
  /** Undefined while undecided; `false` is an answer. */
  value: boolean | undefined;
  onChange: (value: boolean | undefined) => void;
}

/** Whether an absence was excused. Draws nothing yet. */
export function ExcusedChoiceButtons(_props: ExcusedChoiceButtonsProps): ReactNode {
  return null;
}
