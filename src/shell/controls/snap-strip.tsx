import { type ReactNode, type RefObject, useCallback, useEffect, useRef } from "react";
import { cn } from "./cn";

interface SnapStripProps {
  containerRef: RefObject<HTMLDivElement | null>;
  className?: string;
  minHeight?: string;
  children: ReactNode;
}

/** One pane at a time, turned by a swipe. */
export function SnapStrip({ containerRef, className, minHeight = "60vh", children }: SnapStripProps) {
  return (
    <div
      ref={containerRef}
      style={{ minHeight }}
      className={cn(
        "scrollbar-none flex snap-x snap-mandatory items-start gap-3 overflow-x-auto overscroll-x-contain",
        className,
      )}
    >
      {children}
    </div>
  );
}

interface SnapStripPaneProps {
  paneId: string;
  htmlId?: string;
  className?: string;
  children: ReactNode;
}

export function SnapStripPane({ paneId, htmlId, className, children }: SnapStripPaneProps) {
  return (
    <div
      id={htmlId}
      data-strip-pane={paneId}
      dir="rtl"
      className={cn("w-full flex-none snap-center snap-always", className)}
    >
      {children}
    </div>
  );
}

interface SnapStripOptions {
  ids: readonly string[];
  onActiveChange: (id: string) => void;
  /** How long the strip's own reports are ignored at least after `focusPane`. */
  programmaticGuardMs?: number;
  active?: boolean;
}

/** Without a move for so long the strip has arrived. */
const STILL_MS = 100;

/** Tells which pane the teacher has swiped into view, and brings one into view. */
export function useSnapStrip({
  ids,
  onActiveChange,
  programmaticGuardMs = 800,
  active = true,
}: SnapStripOptions) {
  const containerRef = useRef<HTMLDivElement>(null);
  const guard = useRef({ isSet: false, timer: 0 });
  const report = useRef(onActiveChange);
  useEffect(() => {
    report.current = onActiveChange;
  });
  const idList = ids.join("\n");

  useEffect(() => {
    const strip = containerRef.current;
    if (!active || !strip || !idList) return;
    const observer = new IntersectionObserver(
      (entries) => {
        if (guard.current.isSet) return;
        const [most] = [...entries].sort((a, b) => b.intersectionRatio - a.intersectionRatio);
        const id = most?.target.getAttribute("data-strip-pane");
        if (most && id && most.intersectionRatio >= 0.5) report.current(id);
      },
      { root: strip, threshold: [0.5, 0.6, 0.7, 0.8, 0.9] },
    );
    for (const id of idList.split("\n")) {
      const pane = findPane(strip, id);
      if (pane) observer.observe(pane);
    }
    return () => observer.disconnect();
  }, [active, idList]);

  useEffect(() => {
    const { current } = guard;
    return () => clearTimeout(current.timer);
  }, []);

  const focusPane = useCallback(
    (id: string): boolean => {
      const strip = containerRef.current;
      const pane = strip && findPane(strip, id);
      if (!pane) return false;
      const { current } = guard;
      current.isSet = true;
      report.current(id);
      const panes = [...strip.querySelectorAll<HTMLElement>("[data-strip-pane]")];
      // With "always" the smooth scroll would end at the first pane on its way.
      for (const each of panes) each.style.scrollSnapStop = "normal";
      let hasMoved = false;
      strip.addEventListener("scroll", () => (hasMoved = true), { once: true });
      centre(strip, pane);
      clearTimeout(current.timer);
      // A slow phone is still on its way by then: the pane that it passes would be reported, and become the end of it.
      const release = (before: number) => {
        if (strip.scrollLeft !== before) {
          current.timer = window.setTimeout(release, STILL_MS, strip.scrollLeft);
          return;
        }
        // A starved phone hasn't even set out, and the pane that she has left would take the chosen one's place.
        if (!hasMoved) centre(strip, pane, "instant");
        current.isSet = false;
        for (const each of panes) each.style.scrollSnapStop = "";
        // A swipe meanwhile was ignored like the panes on the way.
        const inView = paneInView(strip, panes);
        if (inView && inView !== id) report.current(inView);
      };
      current.timer = window.setTimeout(release, programmaticGuardMs, Number.NaN);
      return true;
    },
    [programmaticGuardMs],
  );
  /** At once and without a report, for a strip that opens on a pane or has got other panes. */
  const showPane = useCallback((id: string) => {
    const pane = containerRef.current && findPane(containerRef.current, id);
    if (containerRef.current && pane) centre(containerRef.current, pane, "instant");
  }, []);
  return { containerRef, focusPane, showPane };
}

/** Keeps the chosen chip of a scrolling row in the middle. Each chip carries its id in "data-strip-chip". */
export function useChipStrip() {
  const stripRef = useRef<HTMLDivElement>(null);
  const centerChip = useCallback((id: string) => {
    requestAnimationFrame(() => {
      const strip = stripRef.current;
      const chip = strip?.querySelector<HTMLElement>(`[data-strip-chip="${CSS.escape(id)}"]`);
      if (strip && chip) centre(strip, chip);
    });
  }, []);
  return { stripRef, centerChip };
}

function findPane(strip: HTMLElement, id: string) {
  return strip.querySelector<HTMLElement>(`[data-strip-pane="${CSS.escape(id)}"]`);
}

function paneInView(strip: HTMLElement, panes: readonly HTMLElement[]): string | null | undefined {
  const middle = (element: HTMLElement) => {
    const { left, width } = element.getBoundingClientRect();
    return left + width / 2;
  };
  const isSeen = (pane: HTMLElement) => Math.abs(middle(pane) - middle(strip)) < strip.offsetWidth / 2;
  return panes.find(isSeen)?.getAttribute("data-strip-pane");
}

function centre(scroller: HTMLElement, child: HTMLElement, behavior: ScrollBehavior = "smooth") {
  const outer = scroller.getBoundingClientRect();
  const inner = child.getBoundingClientRect();
  const isCalm = matchMedia("(prefers-reduced-motion: reduce)").matches;
  // To a place and not by a way: the latter ends at the first pane that it passes.
  scroller.scrollTo({
    left: scroller.scrollLeft + inner.left - outer.left - (outer.width - inner.width) / 2,
    behavior: isCalm ? "instant" : behavior,
  });
}
