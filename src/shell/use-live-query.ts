import { useState } from "react";
import {
  createLiveQueryStore,
  type LiveQuerySnapshot,
  type LiveQueryStore,
} from "@/store/core/live-query-store";
import { useLiveStore } from "./use-live-store";

/** Compared by value at every drawing of the screen, which a new object or list would never pass. */
type Parameter = string | number | boolean | null | undefined;

interface LiveQueryOptions<Data> {
  errorMessage?: string | ((error: unknown) => string);
  /** Equal for equal data. Those with a `Map` or a `Set` in them need one of their own: JSON leaves the entries out. */
  fingerprint?: (data: Data) => unknown;
  /**
   * How long the data outlive the last screen that shows them. All screens with this read and the same parameters then
   * share one query, and the next one starts with what the one before has read.
   */
  keepAliveMs?: number;
}

interface SharedQuery {
  parameters: readonly Parameter[];
  store: LiveQueryStore<unknown>;
}

/** Of each read whose data are kept, the query that was begun last. */
const sharedQueries = new WeakMap<object, SharedQuery>();

/**
 * What a read of the database gives for these parameters, now and after every change of what it has read:
 * `const { data: notes, isLoading, error } = useLiveQuery(notesOf, [studentId], { errorMessage: "…" })`.
 * The read is a function outside the component; where it finds nothing, `data` is undefined. While other parameters
 * are being read the earlier data stay, with `isLoading`; where nothing earlier may show, the component gets a `key`.
 */
export function useLiveQuery<Parameters extends readonly Parameter[], Data>(
  read: (...parameters: Parameters) => Promise<Data | null | undefined>,
  parameters: readonly [...Parameters],
  options: LiveQueryOptions<Data> = {},
): LiveQuerySnapshot<Data | undefined> {
  const queryAfter = (earlier: Data | undefined) => ({
    read,
    parameters,
    earlier,
    store: storeOf(read, parameters, options),
  });

  const [query, setQuery] = useState(() => queryAfter(undefined));
  const snapshot = useLiveStore(query.store);
  const shown = snapshot.isLoading ? { ...snapshot, data: query.earlier } : snapshot;
  if (read !== query.read || !isEqual(parameters, query.parameters)) setQuery(queryAfter(shown.data));
  return shown;
}

/**
 * Begins a read whose data are kept before there is a screen to show them. Ends with the first result, and never
 * rejects: a failure is the screen's to tell.
 */
export async function readAhead<Parameters extends readonly Parameter[], Data>(
  read: (...parameters: Parameters) => Promise<Data | null | undefined>,
  parameters: readonly [...Parameters],
  options: LiveQueryOptions<Data> & { keepAliveMs: number },
): Promise<void> {
  const store = storeOf(read, parameters, options);
  await store.hydrate();
  store.release();
}

/** A new one, unless the data are kept and being read already. */
function storeOf<Parameters extends readonly Parameter[], Data>(
  read: (...parameters: Parameters) => Promise<Data | null | undefined>,
  parameters: readonly [...Parameters],
  { errorMessage, fingerprint = JSON.stringify, keepAliveMs }: LiveQueryOptions<Data>,
): LiveQueryStore<Data | undefined> {
  const shared = keepAliveMs ? sharedQueries.get(read) : undefined;
  if (shared && isEqual(shared.parameters, parameters)) {
    return shared.store as LiveQueryStore<Data | undefined>;
  }
  const store = createLiveQueryStore<Data | undefined>({
    fetch: () => read(...parameters),
    fallback: undefined,
    fingerprint: (data) => (data === undefined ? undefined : fingerprint(data)),
    errorMessage,
    keepAliveMs,
  });
  if (keepAliveMs) sharedQueries.set(read, { parameters, store });
  return store;
}

function isEqual(some: readonly Parameter[], others: readonly Parameter[]): boolean {
  return some.every((value, index) => Object.is(value, others[index]));
}
