import type { ReactNode } from "react";

/** The bell of the home page's header with the number of unread messages. Draws nothing yet. */
export function InboxBell(): ReactNode {
  return null;
}
