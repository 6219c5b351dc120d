/*
 * Checks the settings row of the device: its defaults, its creation at a first start, and partial
 * changes to it. The tests use the shared `repositories` object and compare with the table itself,
 * where a second row or a leftover field would show.
 */
import { expect, test } from "vitest";
import { db } from "@/store/core/db";
import { fixClock } from "@/testing/clock";
import { freshDatabase } from "@/testing/database";
import { repositories } from "./repositories";

freshDatabase();
const settings = repositories.appSettings;

test("a new row takes its defaults", async () => {
  fixClock("2026-11-09T08:00:00+03:30");
  // 08:00 at an offset of +03:30 is 04:30 in UTC, the form in which times are stored.
  const at = "2026-11-09T04:30:00.000Z";
  const row = await settings.create({ appVersion: "1.0.0", theme: null });
  expect(await db.appSettings.toArray()).toStrictEqual([row]);
  // The strict comparison also fails on keys that hold undefined, so optional fields without a
  // value must be absent. The null theme falls back to the default.
  expect(row).toStrictEqual({
    id: row.id,
    createdAt: at,
    updatedAt: at,
    deletedAt: null,
    version: 1,
    theme: "system",
    onboardingCompleted: false,
    notificationsEnabled: true,
    appVersion: "1.0.0",
    aiSensitiveDataConsent: false,
    progressAlertsEnabled: true,
    examAlertsEnabled: true,
    fontScale: 1,
    contentSeedVersion: 4,
    teacherPlanOrderMigratedAt: at,
    planOrderScaleMigratedAt: at,
  });
});

test("two tabs at a first start make one row", async () => {
  const rows = await Promise.all([
    settings.ensureSettings({ theme: "dark" }),
    settings.ensureSettings({ theme: "light" }),
  ]);
  // The transactions run one after the other, so the later call finds the row and returns it; its
  // own theme is ignored.
  expect(rows[1]).toEqual(rows[0]);
  expect(await db.appSettings.toArray()).toEqual([rows[0]]);
});

test("a patch changes the one row there is, and makes none", async () => {
  expect(await settings.patch({ fontScale: 1.2 })).toBeNull();
  expect(await db.appSettings.count()).toBe(0);
  await settings.ensureSettings({ theme: "dark" });
  expect(await settings.patch({ fontScale: 1.2 })).toMatchObject({ theme: "dark", fontScale: 1.2 });
});

test("an update touches the named fields and removes those without a value", async () => {
  await expect(settings.update({ id: "unknown", fontScale: 2 })).rejects.toThrow("AppSettings not found");
  const { id } = await settings.ensureSettings({ lastBackupAt: "2026-11-01T00:00:00.000Z" });
  // Both updates start from the same row. Version 3, one at creation and one more for each update,
  // shows that neither overwrote the other.
  await Promise.all([
    settings.update({ id, look: "soft", lastBackupAt: undefined }),
    settings.update({ id, phone: "09120000000" }),
  ]);
  const stored = await settings.getSettings();
  expect(stored).toMatchObject({ look: "soft", phone: "09120000000", version: 3 });
  expect(stored).not.toHaveProperty("lastBackupAt");
});

test("the active classroom changes in both tables or in none", async () => {
  const { id } = await settings.ensureSettings();
  const work = settings.inActiveClassroomTransaction(async () => {
    await settings.update({ id, activeClassroomId: "c1" });
    await db.classrooms.update("c1", { isActive: true });
    // The error comes after the settings were written, so the aborted transaction has to take that
    // write back.
    throw new Error("killed");
  });
  await expect(work).rejects.toThrow("killed");
  expect(await settings.getSettings()).not.toHaveProperty("activeClassroomId");
});
