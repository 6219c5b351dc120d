import { useLayoutEffect, useRef } from "react";

/** What a panel showed last: its caller has often nothing left to draw while the panel still slides away. */
export function useLastOpen<Value>(open: boolean, value: Value): Value {
  const last = useRef(value);
  useLayoutEffect(() => {
    if (open) last.current = value;
  });
  return open ? value : last.current;
}
