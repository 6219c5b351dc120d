import { type RefObject, useLayoutEffect, useRef } from "react";
import { worksByKeys } from "./panel-keys";

let wasWorkingByKeys = false;

/**
 * For the block that one page after the other fills. When a page goes, the focus in it goes too, and the next Tab would
 * begin at the top of the document. Whoever works by keys or with a screen reader goes on in the new page.
 */
export function useFocusOnward<Block extends HTMLElement>(): RefObject<Block | null> {
  const block = useRef<Block>(null);
  useLayoutEffect(() => {
    const isFocusLost = document.activeElement === document.body;
    if (wasWorkingByKeys && isFocusLost) block.current?.focus({ preventScroll: true });
    return () => {
      wasWorkingByKeys = worksByKeys();
    };
  }, []);
  return block;
}
