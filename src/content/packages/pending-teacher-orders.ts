import type { LocalDatabase } from "@/store/core/db";
import type { LessonContent } from "@/store/core/records";
import { readSettingsRow, writeSyncSettings } from "@/store/core/settings-row";
import { emptyPendingDelta, mergePendingOrders } from "./plan-orders";

/** For topics that are no longer published. Should they come back, in another month or without a plan, they take their places again. */
export async function removeTopics(database: LocalDatabase, topics: readonly LessonContent[]): Promise<void> {
  await database.lessonContent.bulkDelete(topics.map(({ id }) => id));
  const orders = emptyPendingDelta();
  for (const { id, teacherPlanOrder, _dirty, _seq = 0 } of topics) {
    if (teacherPlanOrder !== undefined) orders.add.set(id, { o: teacherPlanOrder, s: _dirty ? 0 : _seq });
  }
  const settings = await readSettingsRow(database);
  if (!settings || orders.add.size === 0) return;
  const { syncEpoch = 0, syncPendingTeacherOrders: pending } = settings;
  await writeSyncSettings(database, {
    syncPendingTeacherOrders: mergePendingOrders(pending, syncEpoch, orders),
  });
}

/** To be called once a package is installed: its topics take the places that she gave them on another device, or before they went. Tells how many did. */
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
      const state = order.s ? { _seq: order.s } : ({ _dirty: 1 } as const);
      return [{ ...topic, teacherPlanOrder: order.o, ...state, version: (topic.version ?? 0) + 1 }];
    });
    await lessonContent.bulkPut(moved);
    if (topics.length) {
      const rest = waiting.size ? { epoch, entries: Object.fromEntries(waiting) } : undefined;
      await writeSyncSettings(database, { syncPendingTeacherOrders: rest });
    }
    return moved.length;
  });
}
