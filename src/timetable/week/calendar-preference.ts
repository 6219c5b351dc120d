import { useSyncExternalStore } from "react";
import { browserStorage, onBrowserStorageChange } from "@/platform/storage";

type CalendarPreference = "open" | "closed";

const KEY = "dorvik-schedule-calendar-pref";
const listeners = new Set<() => void>();

/** Whether the teacher wants to see the calendar, in this tab and every other. Undefined until she has said so. */
export function useCalendarPreference(): CalendarPreference | undefined {
  return useSyncExternalStore(watch, read);
}

export function keepCalendarPreference(preference: CalendarPreference): void {
  browserStorage.write(KEY, preference);
  for (const tell of listeners) tell();
}

function read(): CalendarPreference | undefined {
  const stored = browserStorage.read(KEY);
  return stored === "open" || stored === "closed" ? stored : undefined;
}

function watch(tell: () => void): () => void {
  listeners.add(tell);
  const stop = onBrowserStorageChange(KEY, tell);
  return () => {
    listeners.delete(tell);
    stop();
  };
}
