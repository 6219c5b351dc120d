import { useEffect, useSyncExternalStore } from "react";
import { type SchoolOffersState, schoolOffersStore } from "./school-offers";

const refresh = () => schoolOffersStore.refresh(true);

export function useSchoolOffers(): SchoolOffersState & { refresh: () => Promise<void> } {
  const offers = useSyncExternalStore(schoolOffersStore.subscribe, schoolOffersStore.get);
  useEffect(() => void schoolOffersStore.refresh(), []);
  return { ...offers, refresh };
}
