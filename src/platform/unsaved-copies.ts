import { browserStorage } from "./storage";

/**
 * What the database doesn't have yet, kept for the next page. Each copy has a key of its own, which ends with its moment:
 * another tab's newer one may not be known in this tab yet, and would go with a key that both share.
 */
export const unsavedCopies = {
  /** `at` is the moment of the last letter. Gives the copy's key. */
  keep<Copy extends { at: string }>(name: string, copy: Copy): string {
    const key = `${name}:${copy.at}`;
    browserStorage.writeJson(key, copy);
    return key;
  },

  /** Their keys, the newest first. Earlier versions had a single copy, without a moment. */
  keysOf(name: string): string[] {
    const keys = browserStorage.keys().filter((key) => key === name || key.startsWith(`${name}:`));
    return keys.sort().reverse();
  },

  /** Takes away the copy of that moment and all older ones. */
  forget(name: string, at: string): void {
    for (const key of unsavedCopies.keysOf(name)) if (key <= `${name}:${at}`) browserStorage.remove(key);
  },
};
