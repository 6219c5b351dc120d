import { expect, test } from "vitest";
import { db } from "@/store/core/db";
import { NOTICE_VERSION, readSettingsRow, writeSyncSettings } from "@/store/core/settings-row";
import { isReadOnlyMode, ReadOnlyModeError } from "@/store/core/write-guards";
import { repositories } from "@/store/repositories/repositories";
import { freshDatabase } from "@/testing/database";
import { seedClassroom, seedStudents } from "@/testing/seed";
import { until } from "@/testing/until";
import { loadReadOnlyMode } from "./read-only-mode";
import { applyWithdrawn, clearWithdrawnForRejoin } from "./withdrawn-state";

freshDatabase();

test("a withdrawal keeps its first time, closes the records, and a return opens them and sends all anew", async () => {
  const [student] = await seedStudents(await seedClassroom(), 1, { _seq: 7, _dirty: 1 } as object);
  if (!student) throw new Error("No student");
  await applyWithdrawn(db, { at: "2026-11-01T08:00:00.000Z", purgeAfter: null });
  await applyWithdrawn(db, { at: "2026-11-02T08:00:00.000Z", purgeAfter: "2026-12-02T08:00:00.000Z" });
  await applyWithdrawn(db, { at: "2026-11-03T08:00:00.000Z" });
  expect(await readSettingsRow(db)).toMatchObject({
    syncWithdrawn: true,
    syncWithdrawnAt: "2026-11-01T08:00:00.000Z",
    syncPurgeAfter: "2026-12-02T08:00:00.000Z",
  });
  const rename = () => repositories.student.update({ id: student.id, firstName: "سارا" });
  await expect(rename()).rejects.toThrow(ReadOnlyModeError);

  expect(await clearWithdrawnForRejoin(db, NOTICE_VERSION, { noticeRecordedByServer: false })).toBe(1);
  const settings = await readSettingsRow(db);
  expect(settings).toMatchObject({
    syncWithdrawn: false,
    syncEpoch: 1,
    syncInitialUploadDone: false,
    syncNoticeAckVersion: NOTICE_VERSION,
  });
  expect(settings).not.toHaveProperty("syncNoticeSentVersion");
  expect(settings).not.toHaveProperty("syncWithdrawnAt");
  const renamed = await rename();
  expect(renamed).toMatchObject({ _dirty: 1 });
  expect(renamed).not.toHaveProperty("_seq");
});

test("a tab follows what another one has stored", async () => {
  await repositories.appSettings.create({});
  expect(await loadReadOnlyMode(db)).toBe(false);
  await writeSyncSettings(db, { syncWithdrawn: true });
  await until(() => expect(isReadOnlyMode(db.name)).toBe(true));
  await writeSyncSettings(db, { syncWithdrawn: false });
  await until(() => expect(isReadOnlyMode(db.name)).toBe(false));
});
