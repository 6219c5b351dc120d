import { beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { db } from "@/store/core/db";
import type { AppSettings } from "@/store/core/records";
import { setReadOnlyMode } from "@/store/core/write-guards";
import { repositories } from "@/store/repositories/repositories";
import { fixClock } from "@/testing/clock";
import { freshDatabase } from "@/testing/database";
import { keepBackups } from "@/testing/fake-backups";
import { installServer } from "@/testing/fake-server";
import { seedClassroom, seedStudents } from "@/testing/seed";
import { readAutoHold } from "./backup-guard";
import { cloudBackupService } from "./cloud-backup-service";

freshDatabase();

const patchSettings = (fields: Partial<AppSettings>) => repositories.appSettings.patch(fields);

beforeEach(async () => {
  localStorage.clear();
  for (const level of ["info", "error"] as const) vi.spyOn(console, level).mockReturnValue();
  fixClock("2026-11-09T08:00:00+03:30");
  await seedStudents(await seedClassroom(), 20);
  await patchSettings({ deviceToken: "token-1" });
});

test("a week's mistake is undone from the server, which can't read a name", async () => {
  const server = installServer();
  const { containers, backups } = keepBackups(server);
  const [student] = await db.students.toArray();
  expect(await cloudBackupService.backupNow()).toMatchObject({ ok: true, data: { backupId: "backup-1" } });
  expect(await cloudBackupService.lastBackupAt()).toBe("2026-11-09T04:30:00.000Z");
  expect(backups[0]).toMatchObject({
    schemaVersion: db.verno,
    entityCounts: { classrooms: 1, students: 20 },
  });
  const container = containers.get("backup-1");
  expect(container).toHaveLength(backups[0]?.sizeBytes ?? 0);
  expect(new TextDecoder().decode(container)).not.toContain(student?.lastName);

  await db.students.clear();
  expect(await cloudBackupService.restore("backup-1")).toMatchObject({
    ok: true,
    data: { backupId: "backup-1" },
  });
  expect(await db.students.get(student?.id ?? "")).toEqual(student);
  expect(await db.appSettings.toArray()).toMatchObject([
    { deviceToken: "token-1", cloudBackupAt: "2026-11-09T04:30:00.000Z" },
  ]);
});

test.each([
  ["two days and 23 hours", "2026-11-06T09:00:00+03:30", 0],
  ["three days", "2026-11-06T08:00:00+03:30", 1],
  ["never", undefined, 1],
  ["in a future that a wrong clock has seen", "2031-01-01T08:00:00+03:30", 1],
])("a start makes a backup when the last one was: %s", async (_, cloudBackupAt, made) => {
  const { backups } = keepBackups(installServer());
  await patchSettings({ cloudBackupAt });
  await cloudBackupService.maybeRunAuto();
  expect(backups).toHaveLength(made);
});

test.each([
  ["the setup isn't finished", { onboardingCompleted: false }],
  ["the server doesn't know the device", { deviceToken: undefined }],
])("no start makes a backup while %s", async (_, fields) => {
  const server = installServer();
  await patchSettings(fields);
  await cloudBackupService.maybeRunAuto();
  expect(server.calls).toEqual([]);
});

test("an emptied phone doesn't replace a full backup unless the teacher says so", async () => {
  const server = installServer();
  const { backups } = keepBackups(server);
  backups.push({
    backupId: "full",
    sizeBytes: 9,
    pinned: false,
    entityCounts: { students: 40, attendance: 3 },
  });

  const drop = {
    localWeight: 21,
    serverWeight: 43,
    tables: [
      { table: "students", local: 20, server: 40 },
      { table: "attendance", local: 0, server: 3 },
      { table: "classrooms", local: 1, server: 0 },
    ],
  };
  expect(await cloudBackupService.backupNow()).toMatchObject({ ok: false, error: "sharp_drop", drop });
  expect(readAutoHold()).toBeUndefined();
  await cloudBackupService.maybeRunAuto();
  expect(readAutoHold()).toMatchObject(drop);
  expect(backups).toHaveLength(1);

  const before = server.calls.length;
  expect(await cloudBackupService.backupNow({ acceptDrop: true })).toMatchObject({ ok: true });
  expect(server.calls.slice(before).map(({ path }) => path)).not.toContain("/backup/status");
  expect(readAutoHold()).toBeUndefined();
});

test("half of what the server has is enough, and a backup without counts holds nobody up", async () => {
  const { backups } = keepBackups(installServer());
  backups.push({ backupId: "full", sizeBytes: 9, pinned: false, entityCounts: { students: 42 } });
  expect(await cloudBackupService.backupNow()).toMatchObject({ ok: true });
  backups.unshift({ backupId: "old", sizeBytes: 9, pinned: false });
  expect(await cloudBackupService.backupNow()).toMatchObject({ ok: true });
});

test("whoever asks while a backup runs gets its outcome", async () => {
  const { backups } = keepBackups(installServer());
  const results = await Promise.all([
    cloudBackupService.maybeRunAuto().then(() => undefined),
    cloudBackupService.backupNow(),
    cloudBackupService.backupNow({ acceptDrop: true }),
  ]);
  expect(results[1]).toBe(results[2]);
  expect(backups).toHaveLength(1);
});

test("a device without a token registers for the first backup", async () => {
  const { backups } = keepBackups(installServer());
  await patchSettings({ deviceToken: undefined });
  expect(await cloudBackupService.status()).toMatchObject({ error: "not_registered" });
  expect(await cloudBackupService.backupNow()).toMatchObject({ ok: true });
  expect(backups).toHaveLength(1);
});

test("a read-only device asks the server for nothing", async () => {
  const server = installServer();
  setReadOnlyMode(db.name, true);
  for (const operation of ["backupNow", "status", "restore"] as const) {
    expect(await cloudBackupService[operation]()).toEqual({ ok: false, error: "read_only" });
  }
  await cloudBackupService.maybeRunAuto();
  expect(server.calls).toEqual([]);
});

const S3 = "<Error><Code>EntityTooLarge</Code><Message>Too big</Message></Error>";
test.each([
  ["a storage service", S3, "HTTP 403 — EntityTooLarge: Too big"],
  ["our server", "مهلت این نشانی گذشته است", "HTTP 403 — مهلت این نشانی گذشته است"],
  ["a silent proxy", "", "HTTP 403"],
])("an upload refused by %s says why", async (_, text, message) => {
  const server = installServer();
  keepBackups(server);
  server.answer("PUT /backup/file", () => new Response(text, { status: 403 }));
  const result = await cloudBackupService.backupNow();
  expect(result).toEqual({ ok: false, error: "upload_failed", message, isReadable: true });
  expect(await cloudBackupService.lastBackupAt()).toBeUndefined();
});

test("a backup that is too large is not sent", async () => {
  const server = installServer();
  keepBackups(server).maxBytes = 100;
  expect(await cloudBackupService.backupNow()).toEqual({ ok: false, error: "too_large" });
  expect(server.bodiesOf("PUT /backup/file")).toEqual([]);
});

test("a stalled upload ends after a quarter of an hour, and the next backup is free to run", async () => {
  const server = installServer();
  const { backups } = keepBackups(server);
  const isSending = new Promise<void>((resolve) => {
    server.answer("PUT /backup/file", () => {
      resolve();
      return new Promise(() => {});
    });
  });
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  onTestFinished(() => void vi.useRealTimers());
  const stalled = cloudBackupService.backupNow();
  await isSending;
  vi.advanceTimersByTime(15 * 60_000);
  expect(await stalled).toMatchObject({ ok: false, error: "offline", isReadable: false });

  server.answer("PUT /backup/file", () => ({}));
  expect(await cloudBackupService.backupNow()).toMatchObject({ ok: true });
  expect(backups).toHaveLength(1);
});

type Server = ReturnType<typeof installServer>;
const gone = () => new Response("", { status: 410 });

test.each<[string, (server: Server) => void, object]>([
  [
    "isn't there",
    (server) => server.refuse("POST /backup/download-url", 404, { code: "backup_not_found" }),
    { error: "not_found" },
  ],
  [
    "has lost its file",
    (server) => server.answer("GET /backup/file", gone),
    { error: "not_found", message: "HTTP 410" },
  ],
  [
    "arrives damaged",
    (server) => server.answer("GET /backup/file", () => "DVB"),
    { error: "corrupted", message: "فایل دانلودشده با نسخه‌ی سرور یکی نیست" },
  ],
  ["can't be reached", (server) => server.disconnect(), { error: "offline" }],
  [
    "belongs to a phone that was signed out",
    (server) => server.refuse("POST /backup/download-url", 401, { code: "unauthorized" }),
    { error: "not_registered" },
  ],
])("a backup that %s changes nothing here", async (_, spoil, failure) => {
  const server = installServer();
  keepBackups(server);
  await patchSettings({ phone: "09120000000" });
  await cloudBackupService.backupNow();
  await db.students.clear();
  spoil(server);
  expect(await cloudBackupService.restore()).toMatchObject({ ok: false, ...failure });
  expect(await db.students.count()).toBe(0);
});

test.each([
  ["text that is no JSON", "{"],
  ["half a comparison", '{"localWeight":1,"tables":[]}'],
])("a stored hold that is %s counts as none", (_, text) => {
  localStorage.setItem("dorvik.backup.autoHold", text);
  expect(readAutoHold()).toBeUndefined();
});
