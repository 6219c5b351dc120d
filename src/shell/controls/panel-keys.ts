import { useEffect, useEffectEvent } from "react";
import { markRoot } from "./root-marks";

const STOPS =
  'a[href], :is(button, input, select, textarea):not(:disabled), summary, iframe, :is(audio, video)[controls], [tabindex="0"]';

/** Open panels stand in the page in the order in which they opened: the last one lies on top. One that leaves the page usable is none. */
export function topPanel(): Element | undefined {
  return [
    ...document.querySelectorAll('[role="dialog"]:not([data-state="closed"], [aria-modal="false"])'),
  ].at(-1);
}

export function isTopPanel(panel: Element): boolean {
  return topPanel() === panel;
}

/** The browser shows a focus ring to whoever works by keyboard or screen reader, not to a finger. */
export function worksByKeys(): boolean {
  return document.activeElement?.matches(":focus-visible") ?? false;
}

/** Where the keyboard starts in a panel that opens: the element marked for it, else the panel itself. */
export function focusPanel(panel: HTMLElement): void {
  const first = panel.querySelector<HTMLElement>("[data-first-focus]") ?? panel;
  first.focus({ preventScroll: true });
}

/**
 * Keeps the Tab key inside the top panel, also when a finger opened it and the focus is still on the page below.
 * With `onEscape` the panel takes that key for itself; the dialog primitive, which has its own way, would close
 * the sheet beneath.
 */
export function usePanelKeys(panel: HTMLElement | null, onEscape?: () => void): void {
  const takesEscape = onEscape !== undefined;
  const takeEscape = useEffectEvent(() => onEscape?.());
  useEffect(() => (panel ? markRoot("data-open-panel") : undefined), [panel]);
  useEffect(() => {
    if (!panel) return;
    function hear(event: KeyboardEvent) {
      // Every letter of a form comes by here, and asking for the top panel searches the page.
      if (event.key !== "Tab" && !(event.key === "Escape" && takesEscape)) return;
      if (!panel || event.isComposing || !isTopPanel(panel)) return;
      if (event.key === "Tab") return turnTab(event, panel);
      event.preventDefault();
      event.stopPropagation();
      takeEscape();
    }
    window.addEventListener("keydown", hear, { capture: true });
    return () => window.removeEventListener("keydown", hear, { capture: true });
  }, [panel, takesEscape]);
}

function turnTab(event: KeyboardEvent, panel: HTMLElement) {
  const stops = [...panel.querySelectorAll<HTMLElement>(STOPS)].filter(
    (element) => element.tabIndex >= 0 && element.getClientRects().length > 0 && !isPassedOver(element),
  );
  const [first, last] = event.shiftKey ? [stops.at(-1), stops[0]] : [stops[0], stops.at(-1)];
  const current = document.activeElement;
  const isInside = panel.contains(current) && !(event.shiftKey && current === panel);
  if (isInside && current !== last) return;
  event.preventDefault();
  (first ?? panel).focus();
}

/** The browser stops once at a group of radio buttons: at the chosen one, else at the first. */
function isPassedOver(element: HTMLElement): boolean {
  if (!(element instanceof HTMLInputElement) || element.type !== "radio") return false;
  const group = [...document.querySelectorAll<HTMLInputElement>(`[name="${element.name}"]`)];
  return element !== (group.find(({ checked }) => checked) ?? group[0]);
}
