import { expect, test } from "vitest";
import { db } from "@/store/core/db";
import { writeSyncSettings } from "@/store/core/settings-row";
import { fixClock } from "@/testing/clock";
import { freshDatabase } from "@/testing/database";
import { seedAttendance, seedClassroom, seedStudents } from "@/testing/seed";
import {
  buildBackupPayload,
  countBackupRows,
  countEntities,
  inOneEpoch,
  readBackupText,
  validateBackup,
} from "./backup-payload";

freshDatabase();

async function joined(pieces: AsyncIterable<string>): Promise<string> {
  let text = "";
  for await (const piece of pieces) text += piece;
  return text;
}

test("the pieces of the text make the whole payload, however many rows a table has", async () => {
  fixClock("2026-11-09T08:00:00+03:30");
  const students = await seedStudents(await seedClassroom(), 40);
  const days = Array.from({ length: 25 }, (_, day) => `2026-10-${String(day + 1).padStart(2, "0")}`);
  await seedAttendance(students, days);
  const payload = await buildBackupPayload();
  expect(payload.data.attendance).toHaveLength(1000);
  expect(await joined(readBackupText())).toBe(JSON.stringify(payload));
  expect(await countBackupRows()).toEqual(countEntities(payload));
  expect(countEntities(payload)).toEqual({ classrooms: 1, students: 40, attendance: 1000, appSettings: 1 });
});

test("a backup tells nothing about the device", async () => {
  await seedClassroom();
  await db.appSettings.toCollection().modify({
    phone: "09120000000",
    deviceToken: "secret",
    deviceId: "device",
    apiBaseUrl: "https://server.example",
    cloudBackupAt: "2026-11-01T08:00:00.000Z",
    syncCursor: 7,
    syncPendingBatch: { batchId: "1", body: "", refs: [] },
  });
  const { data } = await buildBackupPayload();
  const [settings] = Array.isArray(data.appSettings) ? data.appSettings : [];
  expect(settings).toMatchObject({ phone: "09120000000", onboardingCompleted: true, contentSeedVersion: 0 });
  expect(Object.keys(settings).filter((field) => /^(device|api|cloud|sync)/.test(field))).toEqual([]);
});

test("an empty device has an empty backup", async () => {
  const payload = await buildBackupPayload();
  expect(payload).toMatchObject({ appVersion: "1.0.0", formatVersion: 2 });
  expect(countEntities(payload)).toEqual({});
  expect(validateBackup(JSON.parse(await joined(readBackupText())))).toBe(true);
});

test("what is read begins again when the records were replaced meanwhile", async () => {
  await seedClassroom();
  let reads = 0;
  const result = await inOneEpoch(async () => {
    reads++;
    if (reads === 1) await writeSyncSettings(db, { syncEpoch: 1 });
    return reads;
  });
  expect(result).toBe(2);
});

const DATA = { teachers: [], classrooms: [], students: [] };
test.each([
  ["of the first format", { exportedAt: "", appVersion: "", data: DATA }, true],
  ["without students", { exportedAt: "", appVersion: "", data: { ...DATA, students: undefined } }, false],
  ["without a time", { appVersion: "", data: DATA }, false],
  ["a list", [DATA], false],
  ["nothing", null, false],
])("a file %s", (_, value, isValid) => {
  expect(validateBackup(value)).toBe(isValid);
});
