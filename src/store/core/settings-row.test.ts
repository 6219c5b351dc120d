import { expect, test } from "vitest";
import { repositories } from "@/store/repositories/repositories";
import { stripSyncSettings, syncSettingsAfterRestore } from "@/sync/engine/sync-resets";
import { fixClock } from "@/testing/clock";
import { freshDatabase } from "@/testing/database";
import { db } from "./db";
import { createBaseEntity } from "./ids";
import type { AppSettings } from "./records";
import {
  accountKeyOf,
  isNoticePending,
  isSyncRunnable,
  NOTICE_VERSION,
  needsLegacyNotice,
  needsPhoneBanner,
  readSettingsRow,
  writeSyncSettings,
} from "./settings-row";

freshDatabase();

const settings = (fields: Partial<AppSettings>): AppSettings => ({
  ...createBaseEntity(),
  theme: "system",
  onboardingCompleted: true,
  notificationsEnabled: true,
  aiSensitiveDataConsent: false,
  progressAlertsEnabled: true,
  examAlertsEnabled: true,
  fontScale: 1,
  contentSeedVersion: 4,
  ...fields,
});
const signedIn = settings({ phone: " 09121234567 ", syncNoticeAckVersion: NOTICE_VERSION });

test("a cleared field leaves no key behind, and other fields stay", async () => {
  await writeSyncSettings(db, { syncCursor: 4 });
  expect(await db.appSettings.count()).toBe(0);

  const { version } = await repositories.appSettings.ensureSettings({ theme: "dark" });
  await writeSyncSettings(db, { syncCursor: 4, syncServerGen: "a" });
  await writeSyncSettings(db, { syncServerGen: undefined });
  const row = await readSettingsRow(db);
  expect(row).toMatchObject({ theme: "dark", version, syncCursor: 4 });
  expect(row).not.toHaveProperty("syncServerGen");
});

test("an account is known by its phone number without spaces", () => {
  expect(accountKeyOf(signedIn)).toBe("phone:09121234567");
  expect(accountKeyOf(settings({ phone: "  " }))).toBeNull();
  expect(accountKeyOf(null)).toBeNull();
});

test.each([
  ["no settings", null, { runnable: false, noticePending: false, legacyNotice: false, phoneBanner: true }],
  ["signed in", signedIn, { runnable: true, noticePending: true, legacyNotice: false, phoneBanner: false }],
  [
    "the notice recorded",
    { ...signedIn, syncNoticeSentVersion: NOTICE_VERSION },
    { runnable: true, noticePending: false, legacyNotice: false, phoneBanner: false },
  ],
  [
    "signed in before this notice",
    { ...signedIn, syncNoticeAckVersion: "1404-1" },
    { runnable: false, noticePending: false, legacyNotice: true, phoneBanner: false },
  ],
  [
    "withdrawn",
    { ...signedIn, syncWithdrawn: true },
    { runnable: false, noticePending: true, legacyNotice: false, phoneBanner: false },
  ],
  [
    "withdrawn without a phone",
    settings({ syncWithdrawn: true }),
    { runnable: false, noticePending: false, legacyNotice: false, phoneBanner: false },
  ],
])("what synchronisation needs: %s", (_, row, expected) => {
  expect({
    runnable: isSyncRunnable(row),
    noticePending: isNoticePending(row),
    legacyNotice: needsLegacyNotice(row),
    phoneBanner: needsPhoneBanner(row),
  }).toEqual(expected);
});

test("after a restore the device stays what it is, and everything is to be sent again", () => {
  fixClock("2026-11-09T08:00:00Z");
  const before = settings({
    syncEpoch: 3,
    syncCursor: 90,
    syncServerGen: "g",
    syncWithdrawn: true,
    syncNoticeAckVersion: NOTICE_VERSION,
    syncLostCount: 2,
    syncRepair: { phase: "pull", epoch: 3, why: "reset" },
  });
  expect(syncSettingsAfterRestore(before)).toStrictEqual({
    syncCursor: 0,
    syncEpoch: 4,
    syncServerGen: "g",
    syncWithdrawn: true,
    syncNoticeAckVersion: NOTICE_VERSION,
    syncInitialUploadDone: false,
    syncInitialAfterRestore: 4,
    syncRestoredAt: "2026-11-09T08:00:00.000Z",
  });
  expect(syncSettingsAfterRestore(null)).toMatchObject({ syncEpoch: 1, syncInitialAfterRestore: 1 });
  expect(stripSyncSettings(before)).toStrictEqual({
    ...settings({}),
    id: before.id,
    createdAt: before.createdAt,
    updatedAt: before.updatedAt,
  });
});
