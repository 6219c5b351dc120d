import type { ReactNode } from "react";

export interface SecondaryBellsStepperProps {
  grade: number | undefined;
  bells: number;
  /** The highest lesson in use: fewer would hide it. */
  minBells: number;
  onChange: (bells: number) => void;
}

/** Sets the lessons a day of a secondary class. Draws nothing yet. */
export function SecondaryBellsStepper(_props: SecondaryBellsStepperProps): ReactNode {
  return null;
}
