import { useSyncExternalStore } from "react";
import { createListeners } from "@/platform/listeners";
import { browserStorage, onBrowserStorageChange } from "@/platform/storage";

type CalendarPreference = "open" | "closed";

const KEY = "dorvik-schedule-calendar-pref";
const listeners = createListeners();

/** Whether the teacher wants to see the calendar, in this tab and every other. Undefined until she has said so. */
export function useCalendarPreference(): CalendarPreference | undefined {
  return useSyncExternalStore(watch, read);
}

export function keepCalendarPreference(preference: CalendarPreference): void {
  browserStorage.write(KEY, preference);
  listeners.tell();
}

function read(): CalendarPreference | undefined {
  const stored = browserStorage.read(KEY);
  return stored === "open" || stored === "closed" ? stored : undefined;
}

function watch(tell: () => void): () => void {
  const stopHere = listeners.add(tell);
  const stopElsewhere = onBrowserStorageChange(KEY, tell);
  return () => {
    stopHere();
    stopElsewhere();
  };
}
