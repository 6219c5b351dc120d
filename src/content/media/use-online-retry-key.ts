import { useEffect, useState } from "react";
import { onOnlineChange } from "@/platform/network";

/** Grows by one each time the network returns. */
export function useOnlineRetryKey(): number {
  const [returns, setReturns] = useState(0);
  useEffect(() => onOnlineChange((isOnline) => isOnline && setReturns((count) => count + 1)), []);
  return returns;
}
