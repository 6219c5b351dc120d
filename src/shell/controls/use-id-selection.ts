import { useCallback, useState } from "react";

const NONE: ReadonlySet<string> = new Set();

/** What is ticked off in a list. The callbacks stay the same, so that only the touched row is drawn anew. */
export function useIdSelection() {
  const [chosen, setChosen] = useState<ReadonlySet<string>>();
  const start = useCallback((id: string) => setChosen(new Set([id])), []);
  const toggle = useCallback((id: string) => {
    setChosen((before = NONE) => {
      const after = new Set(before);
      if (!after.delete(id)) after.add(id);
      return after;
    });
  }, []);
  const stop = useCallback(() => setChosen(undefined), []);

  return {
    isOn: chosen !== undefined,
    ids: chosen ?? NONE,
    start,
    toggle,
    stop,
    /** Ticks all of the shown, or nothing where all of them are ticked. */
    toggleAll(shown: readonly { id: string }[], isAllSelected: boolean) {
      setChosen(isAllSelected ? NONE : new Set([...(chosen ?? NONE), ...shown.map(({ id }) => id)]));
    },
  };
}
