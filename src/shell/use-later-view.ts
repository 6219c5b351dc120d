import { type ComponentType, useEffect, useEffectEvent, useState } from "react";
import { fetchInTurn } from "@/platform/idle";

const RETRY_MS = 2000;

/** One that is the same function for the whole page keeps its view: the next screen shows it without a moment's delay. */
interface ViewLoader<Props> {
  (): Promise<ComponentType<Props>>;
  view?: ComponentType<Props>;
}

/** For a view that the first picture of a page holds on some days: it is then there when the page is drawn. Never rejects. */
export async function fetchViewAhead<Props>(load: ViewLoader<Props>): Promise<void> {
  load.view = await load().catch(() => undefined);
}

/**
 * A view that must not weigh on the first screen, a sheet above all:
 * `const SwitchSheet = useLaterView(() => import("./switch-sheet").then((module) => module.SwitchSheet), open)`.
 * Its script comes in a turn of its own when the page is idle, or at once when it is wanted; the view is given from
 * then on, also while it closes. While a wanted script can't be had it is asked for again and again, and the page
 * stays as it is.
 */
export function useLaterView<Props>(
  load: ViewLoader<Props>,
  isWanted: boolean,
): ComponentType<Props> | undefined {
  const [view, setView] = useState(load.view && { View: load.view });
  const [wasWanted, setWasWanted] = useState(isWanted);
  if (isWanted && !wasWanted) setWasWanted(true);

  const fetchView = useEffectEvent(async () => {
    load.view = await load();
    setView({ View: load.view });
  });
  const isMissing = !view;
  useEffect(() => {
    if (!isMissing) return;
    let timer: ReturnType<typeof setTimeout> | undefined;
    let isNeeded = true;
    async function attempt() {
      if (!isNeeded) return;
      try {
        await fetchView();
      } catch {
        if (isWanted && isNeeded) timer = setTimeout(attempt, RETRY_MS);
      }
    }
    if (isWanted) void attempt();
    else void fetchInTurn(attempt);
    return () => {
      isNeeded = false;
      clearTimeout(timer);
    };
  }, [isMissing, isWanted]);

  return wasWanted ? view?.View : undefined;
}
