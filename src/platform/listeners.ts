export interface Listeners {
  readonly size: number;
  /** Gives the removal. */
  add(listener: () => void): () => void;
  tell(): void;
}

/** Who wants to hear of a change. One that fails must not keep the others from hearing, and must not go unnoticed. */
export function createListeners(): Listeners {
  const listeners = new Set<() => void>();
  return {
    get size() {
      return listeners.size;
    },
    add(listener) {
      listeners.add(listener);
      return () => {
        listeners.delete(listener);
      };
    },
    tell() {
      for (const listener of [...listeners]) {
        try {
          listener();
        } catch (error) {
          reportError(error);
        }
      }
    },
  };
}
