import { type ComponentType, useEffect, useSyncExternalStore } from "react";
import { createListeners } from "@/platform/listeners";

export interface SchoolNotice {
  id: string;
  title: string;
  body: string;
  read: boolean;
}

export interface SchoolInboxState {
  /** The offers that still wait for the teacher. */
  offers: readonly { offerId: string }[];
  /** The newest first. */
  notices: readonly SchoolNotice[];
}

/** What the school link has for the bell. */
export interface SchoolInbox {
  /** The same object until something has changed. */
  getState(): SchoolInboxState;
  subscribe(listener: () => void): () => void;
  /** Asks for news in the background. */
  refresh(): void;
  markAllRead(): void;
  OfferCards: ComponentType;
}

const NOTHING: SchoolInboxState = { offers: [], notices: [] };
const noSchool: SchoolInbox = {
  getState: () => NOTHING,
  subscribe: () => () => {},
  refresh() {},
  markAllRead() {},
  OfferCards: () => null,
};

let registered = noSchool;
const listeners = createListeners();

/** Called once by the school link, whenever it is loaded. Until then there are no offers and notices. */
export function registerSchoolInbox(inbox: SchoolInbox): void {
  registered = inbox;
  listeners.tell();
}

export function useSchoolInbox(): SchoolInbox & SchoolInboxState {
  const inbox = useSyncExternalStore(listeners.add, () => registered);
  const state = useSyncExternalStore(inbox.subscribe, inbox.getState);
  useEffect(() => inbox.refresh(), [inbox]);
  return { ...inbox, ...state };
}
