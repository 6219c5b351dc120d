import { useEffect, useState, useSyncExternalStore } from "react";
import { useOnlineStatus } from "@/shell/use-online-status";
import type { SchoolErrorCode } from "../../link/school-offer-api";
import { getSharesState, refreshShares, type SharesState, subscribeShares } from "../../link/shares";

interface ShareState {
  shares: SharesState;
  /** Why the latest loading has failed. */
  error: SchoolErrorCode | undefined;
}

/** What the schools may see, asked for anew with every screen and every return of the network. */
export function useShareState(): ShareState {
  const shares = useSyncExternalStore(subscribeShares, getSharesState);
  const isOnline = useOnlineStatus();
  const [error, setError] = useState<SchoolErrorCode>();
  useEffect(() => {
    if (!isOnline) return;
    let isCurrent = true;
    void refreshShares().then((code) => isCurrent && setError(code));
    return () => {
      isCurrent = false;
    };
  }, [isOnline]);
  return { shares, error: isOnline ? error : "offline" };
}
