import { useSyncExternalStore } from "react";
import { onPageVisible, onWindowFocus } from "@/platform/visibility";
import { getTodayString } from "@/store/rules/dates";

/** Today as a local day. A page left open over night follows as soon as the teacher returns to it. */
export function useToday(): string {
  return useSyncExternalStore(watchReturns, getTodayString);
}

function watchReturns(tell: () => void): () => void {
  const stops = [onPageVisible(tell), onWindowFocus(tell)];
  return () => {
    for (const stop of stops) stop();
  };
}
