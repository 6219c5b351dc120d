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
  { errorMessage, fingerprint = JSON.stringify, keepAliveMs }: LiveQueryOptions<Data> = {},
): LiveQuerySnapshot<Data | undefined> {
  const createStore = () =>
    createLiveQueryStore<Data | undefined>({
      fetch: () => read(...parameters),
      fallback: undefined,
      fingerprint: (data) => (data === undefined ? undefined : fingerprint(data)),
      errorMessage,
      keepAliveMs,
    });
  const queryAfter = (earlier: Data | undefined) => ({
    read,
    parameters,
    earlier,
    store: keepAliveMs ? shareStore(read, parameters, createStore) : createStore(),
  });

  const [query, setQuery] = useState(() => queryAfter(undefined));
  const snapshot = useLiveStore(query.store);
  const shown = snapshot.isLoading ? { ...snapshot, data: query.earlier } : snapshot;
  if (read !== query.read || !isEqual(parameters, query.parameters)) setQuery(queryAfter(shown.data));
  return shown;
}

function shareStore<Data>(
  read: object,
  parameters: readonly Parameter[],
  createStore: () => LiveQueryStore<Data>,
): LiveQueryStore<Data> {
  const shared = sharedQueries.get(read);
  if (shared && isEqual(shared.parameters, parameters)) return shared.store as LiveQueryStore<Data>;
  const store = createStore();
  sharedQueries.set(read, { parameters, store });
  return store;
}

function isEqual(some: readonly Parameter[], others: readonly Parameter[]): boolean {
  return some.every((value, index) => Object.is(value, others[index]));
}
