import type { LocalDatabase } from "@/store/core/db";
import { applySyncIdPlans } from "@/store/core/id-plans";
import { readSettingsRow } from "@/store/core/settings-row";
import { stripSyncState } from "@/store/core/stamped-writes";
import { SYNC_TABLES } from "@/store/rules/sync-entities";
import { tablesOfSwitch } from "../engine/account-switch";
import { stripSyncSettings, syncSettingsAfterRestore } from "../engine/sync-resets";
import type { Records } from "./compare";
import type { Row } from "./teacher-hand";

/** A teacher's records as a backup keeps them, deleted ones too. */
export async function makeBackup(database: LocalDatabase): Promise<Records> {
  const backup: Records = new Map();
  for (const name of SYNC_TABLES) {
    const rows = await database.table<Row, string>(name).toArray();
    const kept = name === "lessonContent" ? rows.filter(({ source }) => source === "local") : rows;
    backup.set(name, kept.map(stripSyncState) as Row[]);
  }
  return backup;
}

export async function restoreBackup(database: LocalDatabase, backup: Records): Promise<void> {
  await database.transaction("rw", tablesOfSwitch(database), async () => {
    for (const [name, rows] of backup) {
      const table = database.table<Row, string>(name);
      if (name === "lessonContent") await table.filter(({ source }) => source === "local").delete();
      else await table.clear();
      await table.bulkPut(rows);
    }
    await applySyncIdPlans((name) => database.table(name));
    const settings = await readSettingsRow(database);
    if (!settings) return;
    await database.appSettings.put({ ...stripSyncSettings(settings), ...syncSettingsAfterRestore(settings) });
  });
}
