import { type RefObject, useEffect, useRef } from "react";

/**
 * For what takes the place of a pressed button, with which the focus goes: it comes to the first field or button in
 * there, or to the element itself.
 */
export function useFocusFirst<Place extends HTMLElement>(): RefObject<Place | null> {
  const place = useRef<Place>(null);
  useEffect(() => {
    const { current } = place;
    (current?.querySelector<HTMLElement>("input, button") ?? current)?.focus();
  }, []);
  return place;
}
