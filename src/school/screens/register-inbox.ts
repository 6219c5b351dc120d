import { registerSchoolInbox, type SchoolInboxState } from "@/shell/inbox/school-inbox";
import { schoolNotices } from "../link/school-notices";
import { schoolOffersStore } from "../link/school-offers";
import { SchoolOfferCards } from "./school-offer-cards";

let state: SchoolInboxState = { offers: [], notices: [] };

function getState(): SchoolInboxState {
  const { offers } = schoolOffersStore.get();
  const notices = schoolNotices.list();
  if (offers !== state.offers || notices !== state.notices) state = { offers, notices };
  return state;
}

/** Gives the bell what schools offer and have changed. */
export function registerInboxOfSchools(): void {
  registerSchoolInbox({
    getState,
    subscribe(listener) {
      const endOffers = schoolOffersStore.subscribe(listener);
      const endNotices = schoolNotices.subscribe(listener);
      return () => {
        endOffers();
        endNotices();
      };
    },
    refresh: () => void schoolOffersStore.refresh(),
    markAllRead: schoolNotices.markAllRead,
    OfferCards: SchoolOfferCards,
  });
}
