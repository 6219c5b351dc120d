import type { ReactNode } from "react";

/** The card of the settings page that installs the application from a browser. Draws nothing yet. */
export function InstallWebAppSection(): ReactNode {
  return null;
}
