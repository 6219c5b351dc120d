import { create } from "zustand";
import type { AcceptQuestions } from "../link/accept-offer";
import type { SchoolOffer } from "../link/school-answers";

interface OpenedOffer {
  offer: SchoolOffer;
  /** Of an acceptance that was left half done. */
  resumeWith?: AcceptQuestions;
}

/**
 * The offer that the teacher is answering. Its sheet stands beside the pages: accepting makes the first classroom, or
 * archives the active one, and the page with the card then starts anew.
 */
export const useOpenedOffer = create<{ opened: OpenedOffer | undefined }>(() => ({ opened: undefined }));

export const openOffer = (opened: OpenedOffer) => useOpenedOffer.setState({ opened });
export const closeOffer = () => useOpenedOffer.setState({ opened: undefined });
