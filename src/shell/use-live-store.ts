import { useEffect, useSyncExternalStore } from "react";
import type { LiveQuerySnapshot, LiveQueryStore } from "@/store/core/live-query-store";

/** What a live store shows now. The store reads the database for as long as some screen uses it. */
export function useLiveStore<T>(store: LiveQueryStore<T>): LiveQuerySnapshot<T> {
  useEffect(() => {
    void store.hydrate();
    return () => store.release();
  }, [store]);
  return useSyncExternalStore(store.subscribe, store.getSnapshot, store.getServerSnapshot);
}
