import { pageIsIdle } from "@/platform/idle";
import { getSyncStatus, patchSyncStatus } from "@/shell/status/sync-status";
import { db } from "@/store/core/db";
import { isNoticePending, isSyncRunnable, readSettingsRow } from "@/store/core/settings-row";
import { isReadOnlyMode } from "@/store/core/write-guards";
import type { NoticeOutcome } from "./consent-notice";
import { loadReadOnlyMode } from "./read-only-mode";
import type { SyncTrigger } from "./scheduler";

/**
 * To be awaited at every start, before anything can be written. Tells whether the database may only be read,
 * and rejects only when that can't be learned.
 */
export async function loadAppSyncState(): Promise<boolean> {
  await migratePlanOrders().catch(() => undefined);
  const readOnly = await loadReadOnlyMode(db);
  void repairLater().catch(() => undefined);
  return readOnly;
}

/** Only for rows of early versions. Where it fails, the next start tries again. */
async function migratePlanOrders(): Promise<void> {
  const settings = await readSettingsRow(db);
  if (!settings || (settings.teacherPlanOrderMigratedAt && settings.planOrderScaleMigratedAt)) return;
  const { migrateTeacherPlanOrder, rebasePlanOrderScale } = await import("./plan-order-migrations");
  await migrateTeacherPlanOrder(db);
  await rebasePlanOrderScale(db);
}

/** The repairs read every student, for which the first screen doesn't wait: it follows what they change. */
async function repairLater(): Promise<void> {
  await pageIsIdle();
  // Where nothing may be written they wait for a later start, as after a failure: a refusal would be explained to her.
  if (isReadOnlyMode(db.name)) return;
  const { repairStudents } = await import("@/store/repositories/student-repairs");
  await repairStudents(db);
}

/** True when records travel from now on. During the first run and without an account the engine isn't even loaded. */
export async function startAppSyncEngine(): Promise<boolean> {
  const settings = await readSettingsRow(db);
  if (!settings?.onboardingCompleted || !isSyncRunnable(settings)) {
    // That this device is signed out stands until she has signed in again.
    if (getSyncStatus().reason !== "unauthorized") patchSyncStatus({ phase: "off" });
    return false;
  }
  const { startEngine } = await import("./app-engine");
  return startEngine();
}

/** Asks the running engine for a round. */
export async function requestAppSyncRound(trigger: SyncTrigger): Promise<void> {
  const { requestSyncRound } = await import("./app-engine");
  requestSyncRound(trigger);
}

/** Tells the server that the teacher has accepted the notice, as soon as it can be reached. */
export async function sendPendingNotice(): Promise<NoticeOutcome> {
  if (!isNoticePending(await readSettingsRow(db))) return "not_pending";
  const { sendNotice } = await import("./app-engine");
  return sendNotice();
}
