import type { ReactNode } from "react";

/** Tells of a newer version, of what it changed, and of one that no longer works. Draws nothing yet. */
export function AppUpdatePrompt(): ReactNode {
  return null;
}
