import { patchSyncStatus } from "@/shell/status/sync-status";
import type { LocalDatabase } from "@/store/core/db";
import { readSettingsRow, writeSyncSettings } from "@/store/core/settings-row";

/** The teacher has seen that this many changes were replaced by another device's. */
export async function acknowledgeLost(database: LocalDatabase, count: number): Promise<void> {
  const lost = await database.transaction("rw", database.appSettings, async () => {
    const row = await readSettingsRow(database);
    const rest = Math.max(0, (row?.syncLostCount ?? 0) - Math.max(0, count));
    await writeSyncSettings(database, { syncLostCount: rest });
    return rest;
  });
  patchSyncStatus({ lost });
}
