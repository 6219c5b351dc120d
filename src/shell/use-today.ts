import { useState, useSyncExternalStore } from "react";
import { onPageVisible, onWindowFocus } from "@/platform/visibility";
import { getTodayString } from "@/store/rules/dates";

/**
 * Today as a local day. A page left open over night follows as soon as the teacher returns to it. While `isHeld`, she has
 * something open there that belongs to the day on which she began it, and the page waits until that is closed.
 */
export function useToday(isHeld = false): string {
  const today = useSyncExternalStore(watchReturns, getTodayString);
  const [shown, setShown] = useState(today);
  if (!isHeld && shown !== today) setShown(today);
  return isHeld ? shown : today;
}

function watchReturns(tell: () => void): () => void {
  const stops = [onPageVisible(tell), onWindowFocus(tell)];
  return () => {
    for (const stop of stops) stop();
  };
}
