import { useSyncExternalStore } from "react";
import {
  getServerSyncStatus,
  getSyncStatus,
  type SyncStatus,
  subscribeSyncStatus,
} from "@/shell/status/sync-status";

export function useSyncStatus(): SyncStatus {
  return useSyncExternalStore(subscribeSyncStatus, getSyncStatus, getServerSyncStatus);
}
