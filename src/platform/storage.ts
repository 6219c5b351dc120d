/**
 * Texts kept by the browser under keys. Storage may be switched off, full or damaged, and nothing in the
 * house depends on it for a teacher's records: a failed read counts as no value, a failed write answers false.
 */
export class KeyedStorage {
  readonly #open: () => Storage;

  /** `open` runs at every access: where storage is blocked, already naming it throws. */
  constructor(open: () => Storage) {
    this.#open = open;
  }

  read(key: string): string | null {
    try {
      return this.readOrThrow(key);
    } catch {
      return null;
    }
  }

  /** For callers to whom "could not be read" means something else than "nothing stored". */
  readOrThrow(key: string): string | null {
    return this.#open().getItem(key);
  }

  /** The parsed value, undefined when there is none or it is not JSON. Its shape is the caller's to check. */
  readJson(key: string): unknown {
    try {
      const text = this.readOrThrow(key);
      // To parse nothing would throw, and cost ten times as much as the read.
      return text === null ? undefined : JSON.parse(text);
    } catch {
      return undefined;
    }
  }

  write(key: string, text: string): boolean {
    return this.#attempt((storage) => storage.setItem(key, text));
  }

  writeJson(key: string, value: object): boolean {
    return this.write(key, JSON.stringify(value));
  }

  remove(key: string): boolean {
    return this.#attempt((storage) => storage.removeItem(key));
  }

  clear(): boolean {
    return this.#attempt((storage) => storage.clear());
  }

  keys(): string[] {
    try {
      return Object.keys(this.#open());
    } catch {
      return [];
    }
  }

  #attempt(change: (storage: Storage) => void): boolean {
    try {
      change(this.#open());
      return true;
    } catch {
      return false;
    }
  }
}

/** Shared by all tabs, kept until a device wipe. */
export const browserStorage = new KeyedStorage(() => localStorage);

/** This tab's own, gone with it. */
export const tabStorage = new KeyedStorage(() => sessionStorage);

/** Tells of changes that another tab makes to a key of `browserStorage`, with the new text or null. Returns the removal. */
export function onBrowserStorageChange(key: string, listener: (text: string | null) => void): () => void {
  const hear = (event: StorageEvent) => {
    if (event.storageArea !== localStorage) return;
    // A key of null: the other tab cleared everything.
    if (event.key === key || event.key === null) listener(event.newValue);
  };
  window.addEventListener("storage", hear);
  return () => window.removeEventListener("storage", hear);
}
