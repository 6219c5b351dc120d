import { useCallback, useEffect, useState } from "react";

/** Something that is said for a moment, such as "copied". Whatever is said next has its own full time; `undefined` takes it back. */
export function useMoment<Value>(duration: number, atFirst?: Value) {
  const [said, setSaid] = useState({ value: atFirst });
  useEffect(() => {
    if (said.value === undefined) return;
    const timer = setTimeout(() => setSaid({ value: undefined }), duration);
    return () => clearTimeout(timer);
  }, [said, duration]);
  const say = useCallback((value: Value | undefined) => setSaid({ value }), []);
  return [said.value, say] as const;
}
