import type { ReactNode } from "react";

/** Tells the teacher of a secondary class to fill in only lessons of their own. Draws nothing yet. */
export function SecondaryScheduleHint(_props: { grade: number | undefined }): ReactNode {
  return null;
}
