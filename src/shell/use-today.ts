import { useState, useSyncExternalStore } from "react";
import { currentTime } from "@/platform/clock";
import { onPageVisible, onWindowFocus } from "@/platform/visibility";
import { getTodayString } from "@/store/rules/dates";

const CHECK_MS = 60_000;
const MORNING_HOUR = 4;

/**
 * Today as a local day. A page left open over night follows as soon as the teacher returns to it. While `isHeld`, she has
 * something open there that belongs to the day on which she began it, and the page waits until that is closed.
 */
export function useToday(isHeld = false): string {
  const today = useSyncExternalStore(watchDay, getTodayString);
  const [shown, setShown] = useState(today);
  if (!isHeld && shown !== today) setShown(today);
  return isHeld ? shown : today;
}

function watchDay(tell: () => void): () => void {
  const stops = [onPageVisible(tell), onWindowFocus(tell)];
  // A screen that stays on over night gives no sign in the morning. Whoever works past midnight isn't interrupted.
  const timer = setInterval(() => currentTime().getHours() >= MORNING_HOUR && tell(), CHECK_MS);
  return () => {
    clearInterval(timer);
    for (const stop of stops) stop();
  };
}
