import { liveQuery, type Subscription } from "dexie";

/** Keeps the home page's data for a quick return, so that it shows at once instead of loading again. */
export const HOME_STORE_KEEP_ALIVE_MS = 1000;

export interface LiveQuerySnapshot<T> {
  readonly data: T;
  readonly isLoading: boolean;
  readonly error: string | null;
}

export interface LiveQueryStoreOptions<T> {
  fetch: () => Promise<T | null | undefined>;
  /** Shown before the first result, after an error and in place of an empty result. */
  fallback: T;
  /** Equal for equal data, and cheap beside rendering. */
  fingerprint: (data: T) => unknown;
  errorMessage?: string | ((error: unknown) => string);
  /** How long the data outlives its last user. */
  keepAliveMs?: number;
}

export interface LiveQueryStore<T> {
  subscribe(listener: () => void): () => void;
  getSnapshot(): LiveQuerySnapshot<T>;
  getServerSnapshot(): LiveQuerySnapshot<T>;
  hydrate(): Promise<void>;
  refresh(): Promise<void>;
  release(): void;
}

/** `order` counts the reads by their start: a slow, older one must not replace the result of a newer one. */
type Outcome<T> = { order: number } & ({ data: T | null | undefined } | { error: unknown });

const keptData = new Set<() => void>();

/** For when all screens start anew and nothing of the old ones may show: ends every `keepAliveMs` at once. */
export function forgetKeptData(): void {
  for (const forget of [...keptData]) forget();
}

/** One live query for all screens that show the same data; they render again only when the data really differ. */
export function createLiveQueryStore<T>(options: LiveQueryStoreOptions<T>): LiveQueryStore<T> {
  const { fetch, fallback, fingerprint, errorMessage, keepAliveMs } = options;
  const initial: LiveQuerySnapshot<T> = { data: fallback, isLoading: true, error: null };
  const listeners = new Set<() => void>();
  let snapshot = initial;
  let users = 0;
  let live: { subscription: Subscription; firstResult: Promise<void> } | undefined;
  let resetTimer: ReturnType<typeof setTimeout> | undefined;
  let readsStarted = 0;
  let newestShown = 0;
  /** Of the data that were compared last: long ones are gone through once, not twice at each read. */
  let compared: { data: T; fingerprint: unknown } | undefined;

  /** A failure is an outcome too: a live query that throws stops watching, and says nothing when the database is closed. */
  async function read(): Promise<Outcome<T>> {
    const order = ++readsStarted;
    try {
      return { order, data: await fetch() };
    } catch (error) {
      return { order, error };
    }
  }

  function publish(outcome: Outcome<T>): void {
    if (outcome.order < newestShown) return;
    newestShown = outcome.order;
    if ("error" in outcome) {
      const error = typeof errorMessage === "function" ? errorMessage(outcome.error) : (errorMessage ?? null);
      if (snapshot.isLoading || snapshot.error !== error) show({ data: fallback, isLoading: false, error });
      return;
    }
    const data = outcome.data ?? fallback;
    const isNews = snapshot.isLoading || snapshot.error !== null || !isShown(data);
    if (isNews) show({ data, isLoading: false, error: null });
  }

  function isShown(data: T): boolean {
    const shown =
      compared && compared.data === snapshot.data ? compared.fingerprint : fingerprint(snapshot.data);
    const next = fingerprint(data);
    const isSame = next === shown;
    compared = { data: isSame ? snapshot.data : data, fingerprint: next };
    return isSame;
  }

  function show(next: LiveQuerySnapshot<T>): void {
    snapshot = next;
    for (const listener of listeners) {
      try {
        listener();
      } catch {
        // One broken screen must not keep the others from their data.
      }
    }
  }

  function start() {
    let settle = () => {};
    const firstResult = new Promise<void>((resolve) => {
      settle = resolve;
    });
    const subscription = liveQuery(read).subscribe((outcome) => {
      publish(outcome);
      settle();
    });
    return { subscription, firstResult };
  }

  function stopWaiting(): void {
    clearTimeout(resetTimer);
    keptData.delete(reset);
  }

  function reset(): void {
    stopWaiting();
    live?.subscription.unsubscribe();
    live = undefined;
    users = 0;
    snapshot = initial;
    compared = undefined;
  }

  return {
    subscribe(listener) {
      listeners.add(listener);
      return () => {
        listeners.delete(listener);
      };
    },
    getSnapshot: () => snapshot,
    getServerSnapshot: () => initial,
    hydrate() {
      stopWaiting();
      users++;
      live ??= start();
      return live.firstResult;
    },
    async refresh() {
      const current = live;
      if (!current) return;
      const outcome = await read();
      if (live === current) publish(outcome);
    },
    release() {
      users = Math.max(0, users - 1);
      if (users > 0 || !live) return;
      stopWaiting();
      // After a failure the next screen reads anew.
      if (!keepAliveMs || snapshot.error !== null) return reset();
      resetTimer = setTimeout(reset, keepAliveMs);
      keptData.add(reset);
    },
  };
}
