import { now } from "@/store/core/ids";
import type { SyncSettings } from "@/store/core/sync-settings";

type AfterRestore = "kept" | "removed";

/** What a restored backup leaves of each field. Those that begin anew get their values below. */
const AFTER_RESTORE: Record<keyof SyncSettings, AfterRestore> = {
  syncEngineEnabled: "kept",
  syncAccountId: "kept",
  syncNoticeAckVersion: "kept",
  syncNoticeSentVersion: "kept",
  syncNoticeRetryAt: "kept",
  syncWithdrawn: "kept",
  syncWithdrawnAt: "kept",
  syncPurgeAfter: "kept",
  syncRepairVersion: "kept",
  // Without it nobody would notice that the server's data were replaced since.
  syncServerGen: "kept",
  syncCursor: "removed",
  syncEpoch: "removed",
  syncInitialUploadDone: "removed",
  syncInitialAfterRestore: "removed",
  syncRestoredAt: "removed",
  syncPendingBatch: "removed",
  syncInitialProgress: "removed",
  syncAccountChoice: "removed",
  syncEchoTrack: "removed",
  syncRepair: "removed",
  knownSyncEntities: "removed",
  knownSyncEntitiesCursor: "removed",
  syncEntityPull: "removed",
  syncClockSkewMs: "removed",
  syncLastSuccessAt: "removed",
  syncLostCount: "removed",
  syncPendingTeacherOrders: "removed",
  syncReturnedClassrooms: "removed",
};

export function stripSyncSettings<T extends object>(row: T): Omit<T, keyof SyncSettings> {
  const copy: T & SyncSettings = { ...row };
  for (const field of Object.keys(AFTER_RESTORE)) Reflect.deleteProperty(copy, field);
  return copy;
}

/** What to lay over a restored settings row that has no fields of this kind, given the row from before the restore. */
export function syncSettingsAfterRestore(previous: SyncSettings | null | undefined): SyncSettings {
  const kept = Object.entries(previous ?? {}).filter(
    ([field]) => Reflect.get(AFTER_RESTORE, field) === "kept",
  );
  const epoch = (previous?.syncEpoch ?? 0) + 1;
  return {
    ...Object.fromEntries(kept),
    syncCursor: 0,
    syncEpoch: epoch,
    syncInitialUploadDone: false,
    syncInitialAfterRestore: epoch,
    syncRestoredAt: now(),
  };
}
