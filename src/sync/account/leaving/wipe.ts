import { type WipeOptions, wipeDevice } from "@/shell/device/wipe-device";
import { db } from "@/store/core/db";
import { stopSyncEngine } from "../../engine/scheduler";

export type WipeError = "wipe_blocked" | "wipe_failed";

export const WIPE_ERROR_TEXT: Readonly<Record<WipeError, string>> = {
  wipe_blocked: "پاک کردن کامل نشد. اگر دورویک در زبانه‌ی دیگری باز است، ببندش و دوباره امتحان کن.",
  wipe_failed: "پاک کردن کامل نشد. یک بار دیگر امتحان کن.",
};

/** Only inside `withSyncPaused`. Gives why records may still lie here. */
export async function stopAndWipe(options?: WipeOptions): Promise<WipeError | undefined> {
  stopSyncEngine();
  const result = await wipeDevice(options);
  if (result.ok) return undefined;
  return result.error === "db_blocked" ? "wipe_blocked" : "wipe_failed";
}

/** To be awaited before a wipe reads anything: after a blocked one the database opens, empty, once the other tabs let go of it. */
export async function reopenDatabase(): Promise<void> {
  if (!db.isOpen()) await db.open();
}
