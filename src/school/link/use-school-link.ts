import { useEffect, useSyncExternalStore } from "react";
import { type SchoolNotice, schoolNotices } from "./school-notices";
import { type SchoolOffersState, schoolOffersStore } from "./school-offers";

const refresh = () => schoolOffersStore.refresh(true);

export function useSchoolOffers(): SchoolOffersState & { refresh: () => Promise<void> } {
  const { subscribe, get, serverSnapshot } = schoolOffersStore;
  const offers = useSyncExternalStore(subscribe, get, serverSnapshot);
  useEffect(() => void schoolOffersStore.refresh(), []);
  return { ...offers, refresh };
}

export function useSchoolNotices(): readonly SchoolNotice[] {
  return useSyncExternalStore(schoolNotices.subscribe, schoolNotices.list, schoolNotices.serverSnapshot);
}
