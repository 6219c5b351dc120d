import { type PointerEvent, useEffect, useRef, useState } from "react";

const HOLD_MS = 500;

/** For a finger or a pen that rests on an element; a mouse never does. */
export function useLongPress(onLongPress: () => void) {
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  const pointer = useRef<number>(undefined);
  const [isPressed, setPressed] = useState(false);
  useEffect(() => () => clearTimeout(timer.current), []);

  function stop(event?: PointerEvent) {
    if (event && event.pointerId !== pointer.current) return;
    clearTimeout(timer.current);
    setPressed(false);
  }

  return {
    isPressed,
    handlers: {
      onPointerDown(event: PointerEvent) {
        if (event.pointerType === "mouse" || !event.isPrimary) return;
        pointer.current = event.pointerId;
        setPressed(true);
        timer.current = setTimeout(() => {
          stop();
          swallowClick();
          onLongPress();
        }, HOLD_MS);
      },
      onPointerUp: stop,
      onPointerLeave: stop,
      onPointerCancel: stop,
    },
  };
}

/** Some browsers end a long press with a click, on whatever stands under the finger by then. The next press is a new one. */
function swallowClick() {
  const end = new AbortController();
  const { signal } = end;
  const swallow = (event: Event) => {
    event.preventDefault();
    event.stopPropagation();
    end.abort();
  };
  window.addEventListener("click", swallow, { capture: true, signal });
  for (const next of ["pointerdown", "keydown"]) {
    window.addEventListener(next, () => end.abort(), { capture: true, signal });
  }
}
