import { useEffect, useRef, useSyncExternalStore } from "react";
import type { LiveQuerySnapshot, LiveQueryStore } from "@/store/core/live-query-store";

/**
 * What a live store shows now. The store reads the database for as long as some screen uses it. Where its data depend
 * on the day, the screen gives its `useToday()`: a new day writes nothing, so the store must be told to read again.
 */
export function useLiveStore<T>(store: LiveQueryStore<T>, today?: string): LiveQuerySnapshot<T> {
  useEffect(() => {
    void store.hydrate();
    return () => store.release();
  }, [store]);

  const readOn = useRef(today);
  useEffect(() => {
    if (readOn.current === today) return;
    readOn.current = today;
    void store.refresh();
  }, [store, today]);

  return useSyncExternalStore(store.subscribe, store.getSnapshot, store.getServerSnapshot);
}
