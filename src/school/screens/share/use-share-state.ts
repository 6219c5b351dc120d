import { useEffect, useState, useSyncExternalStore } from "react";
import { onPageVisible } from "@/platform/visibility";
import { useOnlineStatus } from "@/shell/use-online-status";
import type { SchoolErrorCode } from "../../link/school-offer-api";
import { getSharesState, refreshShares, type SharesState, subscribeShares } from "../../link/shares";

interface ShareState {
  shares: SharesState;
  /** Why the latest loading has failed. */
  error: SchoolErrorCode | undefined;
}

/**
 * What the schools may see, asked for anew with every screen and every return, of the network or of the teacher: a choice
 * is sent with all the others, and would give again what she has withdrawn on another device.
 */
export function useShareState(): ShareState {
  const shares = useSyncExternalStore(subscribeShares, getSharesState);
  const isOnline = useOnlineStatus();
  const [error, setError] = useState<SchoolErrorCode>();
  useEffect(() => {
    if (!isOnline) return;
    let isCurrent = true;
    const refresh = () => void refreshShares().then((code) => isCurrent && setError(code));
    refresh();
    const stopListening = onPageVisible(refresh);
    return () => {
      isCurrent = false;
      stopListening();
    };
  }, [isOnline]);
  return { shares, error: isOnline ? error : "offline" };
}
