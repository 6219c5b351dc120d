import type { ReactNode } from "react";

/** The card of the settings page that opens the legal texts. Draws nothing yet. */
export function LegalSection(): ReactNode {
  return null;
}
