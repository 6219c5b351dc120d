import { createListeners } from "@/platform/listeners";
import { browserStorage } from "@/platform/storage";
import { isRecord } from "@/store/rules/untrusted";

interface StoredList<Entry> {
  /** The same list until it changes. */
  list(): readonly Entry[];
  write(entries: readonly Entry[]): void;
  subscribe(listener: () => void): () => void;
}

/** A short list in the browser's storage that screens can follow. Where nothing can be stored, it lasts as long as the page. */
export function createStoredList<Entry>(
  keyOf: () => string,
  isEntry: (value: Record<string, unknown>) => value is Record<string, unknown> & Entry,
): StoredList<Entry> {
  const lists = new Map<string, readonly Entry[]>();
  const listeners = createListeners();
  return {
    list() {
      const key = keyOf();
      const known = lists.get(key);
      if (known) return known;
      const stored = browserStorage.readJson(key);
      const entries = Array.isArray(stored) ? stored.filter(isRecord).filter(isEntry) : [];
      lists.set(key, entries);
      return entries;
    },
    write(entries) {
      const key = keyOf();
      lists.set(key, entries);
      browserStorage.writeJson(key, [...entries]);
      listeners.tell();
    },
    subscribe: listeners.add,
  };
}
