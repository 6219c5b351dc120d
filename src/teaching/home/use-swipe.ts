import { type MouseEvent, type PointerEvent, useRef, useState } from "react";

/** A finger that has moved further isn't tapping. */
const TAP_SLACK = 8;

/** Follows a finger that draws an element to either side, and calls `onSwipe` when it lets go beyond the threshold. */
export function useSwipe(threshold: number, onSwipe: () => void) {
  const [offset, setOffset] = useState(0);
  const [isDragging, setDragging] = useState(false);
  const hasMoved = useRef(false);

  function onPointerDown({ pointerId, clientX, clientY }: PointerEvent) {
    if (isDragging) return;
    const drag = new AbortController();
    const listen = (
      type: "pointermove" | "pointerup" | "pointercancel",
      hear: (x: number, y: number) => void,
    ) =>
      window.addEventListener(
        type,
        (event) => event.pointerId === pointerId && hear(event.clientX - clientX, event.clientY - clientY),
        { signal: drag.signal },
      );

    function end() {
      drag.abort();
      setDragging(false);
      // In a picture of its own, so that the way back is animated.
      requestAnimationFrame(() => setOffset(0));
    }
    function release(x: number) {
      end();
      if (Math.abs(x) >= threshold) onSwipe();
    }

    let lastX = 0;
    hasMoved.current = false;
    setDragging(true);
    listen("pointermove", (x, y) => {
      // The finger scrolls the page.
      if (Math.abs(y) > Math.abs(x)) return end();
      if (Math.abs(x) > TAP_SLACK) hasMoved.current = true;
      lastX = x;
      setOffset(x);
    });
    listen("pointerup", release);
    // The page scrolls after all. This event has no place of its own: it says 0,0.
    listen("pointercancel", () => release(lastX));
  }

  /** The click that follows a swipe opens no link. */
  function onClickCapture(event: MouseEvent) {
    if (!hasMoved.current) return;
    event.preventDefault();
    event.stopPropagation();
  }

  return { offset, isDragging, handlers: { onPointerDown, onClickCapture } };
}
