import { companionsOf, markRows } from "@/setup/my-classrooms/classroom-deletion";
import { CLASSROOM_CHILD_TABLES } from "@/setup/my-classrooms/classroom-rows";
import type { LocalDatabase } from "@/store/core/db";
import type { SyncedEntity } from "@/store/core/records";
import { forgetProgressCheck, readSettingsRow, writeSyncSettings } from "@/store/core/settings-row";
import { markArchiveMaintenanceTransaction } from "@/store/core/write-guards";
import { assertEpoch } from "../epoch";

/**
 * A classroom comes back with what was known of it where she brought it back. What only this device knows still lies
 * here as it went with the classroom, once all is fetched, and follows.
 */
export async function bringBackRest(database: LocalDatabase, epoch: number): Promise<void> {
  if (!(await readSettingsRow(database))?.syncReturnedClassrooms) return;
  const tables = ["classrooms", ...CLASSROOM_CHILD_TABLES, "appSettings"];
  await database.transaction("rw", tables, async () => {
    const settings = await readSettingsRow(database);
    assertEpoch(settings, epoch);
    // She may have archived it since.
    markArchiveMaintenanceTransaction();
    for (const [id, { deletedAt, seq }] of Object.entries(settings?.syncReturnedClassrooms ?? {})) {
      const classroom = await database.classrooms.get(id);
      if (!classroom) continue;
      // Deleted again meanwhile: by the earlier time it brings along what went with either deletion.
      if (classroom.deletedAt) {
        if (Date.parse(deletedAt) < Date.parse(classroom.deletedAt))
          await database.classrooms.put({ ...classroom, deletedAt });
        continue;
      }
      const wentAlong = companionsOf({ deletedAt });
      // What has a later number was deleted after the return.
      const isMissing = (row: SyncedEntity) => wentAlong(row) && (row._seq ?? 0) < seq;
      await markRows(id, isMissing, { from: deletedAt, to: null }, database);
    }
    await forgetProgressCheck(database);
    await writeSyncSettings(database, { syncReturnedClassrooms: undefined });
  });
}
