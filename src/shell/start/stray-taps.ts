const DOUBLE_TAP_MS = 350;
const SAME_SPOT_PX = 24;

interface Tap {
  x: number;
  y: number;
  time: number;
  control: Element | null;
}

/**
 * Whoever taps twice means the control that stood there at first. When a sheet has opened under her thumb meanwhile, or
 * another row has moved up, the second tap does nothing: it would choose a wrong student, or close the sheet again.
 */
export function ignoreStrayTaps(): void {
  let tap: Tap | undefined;
  let last: Tap | undefined;
  let isStray = false;

  function press(event: PointerEvent) {
    const { pointerType, clientX: x, clientY: y, timeStamp: time, target } = event;
    const control = target instanceof Element ? (target.closest("a, button, label") ?? target) : null;
    tap = pointerType === "mouse" ? undefined : { x, y, time, control };
    isStray = tap !== undefined && last !== undefined && hasMissed(tap, last);
    // Some panels close at the press already.
    if (isStray) event.stopPropagation();
  }

  function click(event: MouseEvent) {
    // One that a key or a script has made, such as a download's.
    if (event.detail === 0) return;
    if (isStray) {
      event.preventDefault();
      event.stopPropagation();
    } else {
      last = tap;
    }
    isStray = false;
  }

  window.addEventListener("pointerdown", press, { capture: true });
  window.addEventListener("click", click, { capture: true });
}

/**
 * An Enter key that is held down presses once. The browser would go on, also on the answer to a question that has just come.
 * Only in the text in which it went down does it go on, with new lines.
 */
export function ignoreHeldKey(): void {
  let start: EventTarget | null = null;
  function hear(event: KeyboardEvent) {
    if (event.key !== "Enter") return;
    if (!event.repeat) start = event.target;
    else if (event.target !== start || !(start instanceof HTMLTextAreaElement)) {
      event.preventDefault();
      event.stopPropagation();
    }
  }
  window.addEventListener("keydown", hear, { capture: true });
}

function hasMissed(tap: Tap, last: Tap): boolean {
  return (
    tap.control !== last.control &&
    tap.time - last.time < DOUBLE_TAP_MS &&
    Math.hypot(tap.x - last.x, tap.y - last.y) < SAME_SPOT_PX
  );
}
