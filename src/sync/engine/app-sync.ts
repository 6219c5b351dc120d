import { pageIsIdle } from "@/platform/idle";
import { patchSyncStatus } from "@/shell/status/sync-status";
import { db } from "@/store/core/db";
import { repairStudents } from "@/store/repositories/student-repairs";
import { loadReadOnlyMode } from "./read-only-mode";

/**
 * To be awaited at every start, before anything can be written. Tells whether the database may only be read,
 * and rejects only when that can't be learned.
 */
export async function loadAppSyncState(): Promise<boolean> {
  const readOnly = await loadReadOnlyMode(db);
  void repairLater();
  return readOnly;
}

/** The repairs read every student, for which the first screen doesn't wait: it follows what they change. */
async function repairLater(): Promise<void> {
  await pageIsIdle();
  // In read-only mode the repairs are refused. They wait for a later start, as after any other failure.
  await repairStudents(db).catch(() => undefined);
}

/** True once records travel. None do yet: synchronisation is off, and the published state says so. */
export async function startAppSyncEngine(): Promise<boolean> {
  patchSyncStatus({ phase: "off" });
  return false;
}
