import { useState } from "react";
import { createLiveQueryStore, type LiveQuerySnapshot } from "@/store/core/live-query-store";
import { useLiveStore } from "./use-live-store";

/** Compared by value at every drawing of the screen, which a new object or list would never pass. */
type Parameter = string | number | boolean | null | undefined;

interface LiveQueryOptions<Data> {
  errorMessage?: string | ((error: unknown) => string);
  /** Equal for equal data. Those with a `Map` or a `Set` in them need one of their own: JSON leaves the entries out. */
  fingerprint?: (data: Data) => unknown;
}

/**
 * What a read of the database gives for these parameters, now and after every change of what it has read:
 * `const { data: notes, isLoading, error } = useLiveQuery(notesOf, [studentId], { errorMessage: "…" })`.
 * The read is a function outside the component; where it finds nothing, `data` is undefined. While other parameters
 * are being read the earlier data stay, with `isLoading`; where nothing earlier may show, the component gets a `key`.
 */
export function useLiveQuery<Parameters extends readonly Parameter[], Data>(
  read: (...parameters: Parameters) => Promise<Data | null | undefined>,
  parameters: readonly [...Parameters],
  { errorMessage, fingerprint = JSON.stringify }: LiveQueryOptions<Data> = {},
): LiveQuerySnapshot<Data | undefined> {
  const queryAfter = (earlier: Data | undefined) => ({
    read,
    parameters,
    earlier,
    store: createLiveQueryStore<Data | undefined>({
      fetch: () => read(...parameters),
      fallback: undefined,
      fingerprint: (data) => (data === undefined ? undefined : fingerprint(data)),
      errorMessage,
    }),
  });

  const [query, setQuery] = useState(() => queryAfter(undefined));
  const snapshot = useLiveStore(query.store);
  const shown = snapshot.isLoading ? { ...snapshot, data: query.earlier } : snapshot;
  const isOutdated =
    read !== query.read || parameters.some((value, index) => !Object.is(value, query.parameters[index]));
  if (isOutdated) setQuery(queryAfter(shown.data));
  return shown;
}
