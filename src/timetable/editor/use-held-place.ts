import { type RefObject, useLayoutEffect, useRef } from "react";

/**
 * Warnings come and go above what the teacher taps. Call the returned function before a change: the element then
 * stays where it is on the screen, also at the top of the page, where the browser itself wouldn't hold it.
 */
export function useHeldPlace(element: RefObject<HTMLElement | null>): () => void {
  const held = useRef<number>(undefined);
  useLayoutEffect(() => {
    if (held.current === undefined || !element.current) return;
    window.scrollBy({ top: element.current.getBoundingClientRect().top - held.current, behavior: "instant" });
    held.current = undefined;
  });
  return () => {
    held.current = element.current?.getBoundingClientRect().top;
  };
}
