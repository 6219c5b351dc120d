import { useState } from "react";

/** As the key of a panel's form it gives each opening a new one, which nothing left over from the last can reach. */
export function useOpeningCount(open: boolean): number {
  const [last, setLast] = useState({ open, count: 0 });
  if (open !== last.open) setLast({ open, count: last.count + Number(open) });
  return last.count;
}
