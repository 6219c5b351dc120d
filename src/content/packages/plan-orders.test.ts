import { expect, test } from "vitest";
import { db } from "@/store/core/db";
import { createBaseEntity } from "@/store/core/ids";
import type { LessonContent } from "@/store/core/records";
import { readSettingsRow, writeSyncSettings } from "@/store/core/settings-row";
import { repositories } from "@/store/repositories/repositories";
import { migrateTeacherPlanOrder, rebasePlanOrderScale } from "@/sync/engine/plan-order-migrations";
import { freshDatabase } from "@/testing/database";
import { applyPendingTeacherOrders } from "./pending-teacher-orders";
import {
  emptyPendingDelta,
  keepTeacherOrder,
  mergePendingOrders,
  notePendingOrder,
  orderFromFullPayload,
} from "./plan-orders";

freshDatabase();

/** Only the fields that matter for a topic's place. */
const topic = (id: string, fields: Partial<LessonContent> = {}) =>
  ({
    ...createBaseEntity(),
    id,
    grade: 3,
    subjectId: "math",
    section: 1,
    source: "package",
    ...fields,
  }) as LessonContent;
const order = (place: number) => ({ orderOnly: 1, teacherPlanOrder: place });

test.each([
  [{ teacherPlanOrder: 4, planOrder: 4 }, 4],
  [{ teacherPlanOrder: 4, planOrder: 9 }, 9],
  [{ teacherPlanOrder: null, planOrder: 9 }, null],
  [{ planOrder: 9 }, 9],
  [{}, null],
])("the teacher's order in %j is %s", (payload, place) => {
  expect(orderFromFullPayload(payload)).toBe(place);
});

test("of the orders for a topic that is still to come the latest is kept, until the topic is deleted", () => {
  const delta = emptyPendingDelta();
  notePendingOrder(delta, "a", order(2), 12);
  notePendingOrder(delta, "a", order(1), 10);
  notePendingOrder(delta, "b", order(5), 11);
  const stored = mergePendingOrders(undefined, 3, delta);
  expect(stored).toEqual({ epoch: 3, entries: { a: { o: 2, s: 12 }, b: { o: 5, s: 11 } } });
  expect(mergePendingOrders(stored, 3, delta, 1)?.entries).toEqual({ a: { o: 2, s: 12 } });

  const deletion = emptyPendingDelta();
  notePendingOrder(deletion, "a", null, 15);
  notePendingOrder(deletion, "b", null, 9);
  expect(mergePendingOrders(stored, 3, deletion)?.entries).toEqual({ b: { o: 5, s: 11 } });
  expect(mergePendingOrders(stored, 4, deletion)).toBeUndefined();
});

test("an installed package takes the waiting orders, but for topics that the teacher has moved here", async () => {
  await repositories.appSettings.ensureSettings();
  const entries = {
    a: { o: 7, s: 12 },
    mine: { o: 8, s: 12 },
    newer: { o: 9, s: 12 },
    later: { o: 1, s: 3 },
  };
  await writeSyncSettings(db, { syncEpoch: 2, syncPendingTeacherOrders: { epoch: 2, entries } });
  await db.lessonContent.bulkAdd([topic("a"), topic("mine", { _dirty: 1 }), topic("newer", { _seq: 12 })]);

  expect(await applyPendingTeacherOrders(db)).toBe(1);
  expect(await db.lessonContent.get("a")).toMatchObject({ teacherPlanOrder: 7, _seq: 12, version: 2 });
  expect(await db.lessonContent.get("mine")).not.toHaveProperty("teacherPlanOrder");
  expect((await readSettingsRow(db))?.syncPendingTeacherOrders?.entries).toEqual({ later: entries.later });

  await writeSyncSettings(db, { syncEpoch: 3 });
  await db.lessonContent.add(topic("later"));
  expect(await applyPendingTeacherOrders(db)).toBe(0);
  expect(await readSettingsRow(db)).not.toHaveProperty("syncPendingTeacherOrders");
});

test("a package that is installed again keeps the teacher's order, and her move that isn't sent yet", () => {
  const fresh = topic("a", { teacherPlanOrder: 1, topic: "کسرها", version: 1 });
  expect(keepTeacherOrder(fresh)).not.toHaveProperty("teacherPlanOrder");
  const moved = topic("a", { teacherPlanOrder: 7, _seq: 5, _dirty: 1, version: 4 });
  expect(keepTeacherOrder(fresh, moved)).toMatchObject({
    topic: "کسرها",
    teacherPlanOrder: 7,
    _seq: 5,
    _dirty: 1,
    version: 4,
  });
});

test("places of an early version are counted anew, once, and only the teacher's own travel", async () => {
  const { id } = await repositories.appSettings.ensureSettings();
  await db.appSettings.update(id, {
    teacherPlanOrderMigratedAt: undefined,
    planOrderScaleMigratedAt: undefined,
  });
  await db.lessonContent.bulkAdd([
    topic("a", { planOrder: 10 }),
    topic("b", { planOrder: 20, _seq: 4 }),
    topic("c", { planOrder: 15 }),
    topic("x", { planOrder: 100, subjectId: "art" }),
    topic("y", { planOrder: 200, subjectId: "art" }),
  ]);
  expect(await rebasePlanOrderScale(db)).toMatchObject({ ran: false });
  expect(await migrateTeacherPlanOrder(db)).toEqual({ ran: true, migrated: 1 });
  await db.lessonContent.update("b", { teacherPlanOrder: 12 });

  expect(await rebasePlanOrderScale(db)).toEqual({ ran: true, groups: 2, rows: 5, stamped: 3 });
  const places = (await db.lessonContent.toArray()).map(({ planOrder, teacherPlanOrder, _dirty }) => [
    planOrder,
    teacherPlanOrder,
    _dirty,
  ]);
  expect(places).toEqual([
    [0, 0, 1],
    [2, 1, 1],
    [1, 2, 1],
    [0, undefined, undefined],
    [1, undefined, undefined],
  ]);
  expect(await migrateTeacherPlanOrder(db)).toMatchObject({ ran: false });
  expect(await rebasePlanOrderScale(db)).toMatchObject({ ran: false });
});
