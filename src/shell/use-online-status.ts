import { useSyncExternalStore } from "react";
import { isOnline, onOnlineChange } from "@/platform/network";

export function useOnlineStatus(): boolean {
  return useSyncExternalStore(onOnlineChange, isOnline);
}
