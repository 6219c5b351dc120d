import { topPanel, worksByKeys } from "@/shell/controls/panel-keys";

/** A screen that leads the focus on by itself has done so by then. */
const PATIENCE_MS = 100;

interface Place {
  parent: Element;
  index: number;
}

/**
 * Where the focused button goes with its row, or a sheet's opener while the sheet is closing, the focus falls to the page's
 * body: a screen reader is silent and begins at the top. Unless the screen leads it on, whoever works by keys goes on at
 * what now stands in that place, in an open panel as on the page.
 */
export function keepFocusNear(): () => void {
  let last: Element | undefined;
  /** Where she was last, if it leaves the page usable, as the offer of a newer version does. */
  let card: Element | undefined;
  /** The last stop on the page and in each panel: when one closes, the opener in the one below may have gone. */
  let stops = new WeakMap<Element, { element: Element; places: Place[] }>();
  let timer: ReturnType<typeof setTimeout> | undefined;
  /** A field in which she types looks to the browser as if she had come to it by keys. */
  let isByFinger = false;

  function remember({ target }: FocusEvent) {
    if (!(target instanceof Element)) return;
    // The browser is content with a chip of which a piece is in sight.
    if (worksByKeys() && target.closest(".chip-row"))
      target.scrollIntoView({ block: "nearest", inline: "nearest" });
    last = target;
    const frame = target.closest("[role=dialog]") ?? document.body;
    card = frame.matches('[aria-modal="false"]') ? frame : undefined;
    if (worksByKeys() && !isByFinger) stops.set(frame, { element: target, places: placesOf(target) });
    else stops.delete(frame);
  }
  function forget({ pointerType }: PointerEvent) {
    last = undefined;
    stops = new WeakMap();
    isByFinger = pointerType === "touch";
  }
  function hearKey({ key }: KeyboardEvent) {
    if (key === "Tab") isByFinger = false;
  }
  function look() {
    if (!last || isThere(last)) return;
    clearTimeout(timer);
    timer = setTimeout(lead, PATIENCE_MS);
  }
  function lead() {
    if (document.activeElement !== document.body) return;
    const stop = stops.get(topPanel() ?? (card?.isConnected ? card : document.body));
    if (!stop) return;
    // The sheet that has closed was opened from another one, which has gone as well.
    if (stop.element instanceof HTMLElement && isThere(stop.element)) {
      stop.element.focus({ preventScroll: true });
      return;
    }
    const place = stop.places.find(({ parent }) => parent.isConnected && parent.textContent);
    if (!place) return;
    const { parent, index } = place;
    const children = [...parent.children];
    const nearest = [...children.slice(index), ...children.slice(0, index).reverse()];
    const near = nearest.find((child) => child !== stop.element && child.textContent);
    // Not a button: it may ask whether to delete, and a hasty second Enter would answer.
    const next = near instanceof HTMLElement && near.tabIndex < 0 ? near : parent;
    if (!(next instanceof HTMLElement)) return;
    if (next.tabIndex < 0) next.tabIndex = -1;
    next.focus({ preventScroll: true });
  }

  const observer = new MutationObserver(look);
  observer.observe(document.body, { childList: true, subtree: true, attributeFilter: ["disabled"] });
  // A sheet keeps the event from bubbling up to here.
  document.addEventListener("focusin", remember, { capture: true });
  document.addEventListener("pointerdown", forget, { capture: true });
  document.addEventListener("keydown", hearKey, { capture: true });
  return () => {
    clearTimeout(timer);
    observer.disconnect();
    document.removeEventListener("focusin", remember, { capture: true });
    document.removeEventListener("pointerdown", forget, { capture: true });
    document.removeEventListener("keydown", hearKey, { capture: true });
  };
}

function isThere(element: Element): boolean {
  return element.isConnected && !element.matches(":disabled");
}

/** Where it stands, from the inside out: once it has gone, its own parents no longer tell. */
function placesOf(element: Element): Place[] {
  const places: Place[] = [];
  for (let child = element; child.parentElement; child = child.parentElement) {
    places.push({ parent: child.parentElement, index: [...child.parentElement.children].indexOf(child) });
  }
  return places;
}
