import type { ReactNode } from "react";

export interface SchoolOfferCardsProps {
  /** "home" gives the cards the page's side margins. */
  placement?: "inline" | "home";
}

/** The classrooms that schools offer to the teacher. Schools can't send offers yet, so there is nothing to show. */
export function SchoolOfferCards(_props: SchoolOfferCardsProps): ReactNode {
  return null;
}
