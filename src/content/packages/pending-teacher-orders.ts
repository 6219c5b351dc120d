import type { LocalDatabase } from "@/store/core/db";
import { readSettingsRow, writeSyncSettings } from "@/store/core/settings-row";

/** To be called once a package is installed: its topics take the places that another device gave them. Tells how many did. */
export function applyPendingTeacherOrders(database: LocalDatabase): Promise<number> {
  const { lessonContent, appSettings } = database;
  return database.transaction("rw", lessonContent, appSettings, async () => {
    const settings = await readSettingsRow(database);
    const pending = settings?.syncPendingTeacherOrders;
    if (!settings || !pending) return 0;
    const { epoch, entries } = pending;
    if (epoch !== (settings.syncEpoch ?? 0)) {
      await writeSyncSettings(database, { syncPendingTeacherOrders: undefined });
      return 0;
    }

    const waiting = new Map(Object.entries(entries));
    const topics = (await lessonContent.bulkGet([...waiting.keys()])).filter((topic) => topic !== undefined);
    const moved = topics.flatMap((topic) => {
      const order = waiting.get(topic.id);
      waiting.delete(topic.id);
      // The teacher has moved it here since, or it came with a later order.
      if (!order || topic._dirty === 1 || (topic._seq ?? -1) >= order.s) return [];
      return [{ ...topic, teacherPlanOrder: order.o, _seq: order.s, version: (topic.version ?? 0) + 1 }];
    });
    await lessonContent.bulkPut(moved);
    if (topics.length) {
      const rest = waiting.size ? { epoch, entries: Object.fromEntries(waiting) } : undefined;
      await writeSyncSettings(database, { syncPendingTeacherOrders: rest });
    }
    return moved.length;
  });
}
