import { createListeners } from "@/platform/listeners";
import { browserStorage, onBrowserStorageChange } from "@/platform/storage";
import { isRecord } from "@/store/rules/untrusted";

interface StoredList<Entry> {
  /** As it stands in the storage, where another tab may have changed it. The same list until it changes. */
  list(): readonly Entry[];
  write(entries: readonly Entry[]): void;
  subscribe(listener: () => void): () => void;
}

/** A short list in the browser's storage that screens can follow. Where nothing can be stored, it lasts as long as the page. */
export function createStoredList<Entry>(
  keyOf: () => string,
  isEntry: (value: Record<string, unknown>) => value is Record<string, unknown> & Entry,
): StoredList<Entry> {
  /** By key, each with the text that stood in the storage then. */
  const lists = new Map<string, { entries: readonly Entry[]; text: string | null }>();
  const listeners = createListeners();
  return {
    list() {
      const key = keyOf();
      const text = browserStorage.read(key);
      const known = lists.get(key);
      if (known?.text === text) return known.entries;
      const stored = browserStorage.readJson(key);
      const entries = Array.isArray(stored) ? stored.filter(isRecord).filter(isEntry) : [];
      lists.set(key, { entries, text });
      return entries;
    },
    write(entries) {
      const key = keyOf();
      browserStorage.writeJson(key, [...entries]);
      lists.set(key, { entries, text: browserStorage.read(key) });
      listeners.tell();
    },
    subscribe(listener) {
      const stops = [listeners.add(listener), onBrowserStorageChange(keyOf(), listener)];
      return () => {
        for (const stop of stops) stop();
      };
    },
  };
}
