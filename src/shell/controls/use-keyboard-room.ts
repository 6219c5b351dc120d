import { useEffect } from "react";

let room = "0px";

/** Written only when it changes: the whole page depends on it. */
function setRoom(next: string): void {
  if (next !== room) document.documentElement.style.setProperty("--keyboard", next);
  room = next;
}

/** Tells the style sheet how much of the page the on-screen keyboard covers while a panel is open, and keeps the field in sight. */
export function useKeyboardRoom(panel: HTMLElement | null): void {
  useEffect(() => {
    const view = window.visualViewport;
    if (!panel || !view) return;
    function measure() {
      if (!panel || !view) return;
      // A page that was zoomed in has a small view too.
      const covered = view.scale > 1.01 ? 0 : Math.max(0, innerHeight - view.height - view.offsetTop);
      setRoom(`${Math.round(covered)}px`);
      const field = document.activeElement;
      if (covered > 0 && field !== panel && panel.contains(field))
        field?.scrollIntoView({ block: "nearest" });
    }
    // Without a field in use there is no keyboard, and measuring would hold up the panel's first picture.
    if (document.activeElement?.matches("input, textarea")) measure();
    else setRoom("0px");
    view.addEventListener("resize", measure);
    return () => view.removeEventListener("resize", measure);
  }, [panel]);
}
