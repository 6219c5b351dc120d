import { type RefObject, useEffect, useRef } from "react";

/** For what comes after a wait: whoever has left the screen meanwhile must not be pulled back to it. */
export function useIsShown(): RefObject<boolean> {
  const isShown = useRef(false);
  useEffect(() => {
    isShown.current = true;
    return () => {
      isShown.current = false;
    };
  }, []);
  return isShown;
}
