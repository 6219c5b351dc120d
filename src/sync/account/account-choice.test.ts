import { beforeEach, expect, test, vi } from "vitest";
import { getActiveClassroomId } from "@/shell/classroom/active-classroom";
import { db } from "@/store/core/db";
import { readSettingsRow, writeSyncSettings } from "@/store/core/settings-row";
import { repositories } from "@/store/repositories/repositories";
import { freshDatabase } from "@/testing/database";
import { seedAttendance, seedClassroom, seedStudents } from "@/testing/seed";
import { seedTopics } from "@/testing/seed-topics";
import { SyncNetworkError, type SyncTransport } from "../engine/send/transport";
import { SimulatedServer } from "../simulation/simulated-server";
import { mergeIntoAccount, takeAccountData } from "./account-choice";

freshDatabase();

const ACCOUNT = "phone:09123456789";
const saved = { ok: true, location: "download", name: "backup.json" } as const;

beforeEach(async () => {
  vi.spyOn(console, "info").mockReturnValue();
  const students = await seedStudents(await seedClassroom(), 3);
  await seedAttendance(students, ["2026-10-05"]);
  await repositories.appSettings.patch({ phone: "09123456789" });
  const side = { classrooms: 1, students: 3 };
  await writeSyncSettings(db, {
    syncEpoch: 4,
    syncAccountChoice: { accountKey: ACCOUNT, local: side, server: side, at: "2026-10-05T08:00:00.000Z" },
  });
});

/** A server that answers the question for the account's state. */
function asked(status: number, json: object | null) {
  const server: SyncTransport = new SimulatedServer(Date.now, 500);
  vi.spyOn(server, "status").mockResolvedValue({
    status,
    json,
    headers: { retryAfter: null, replayed: false },
  });
  return async () => server;
}

const hasData = asked(200, { hasServerData: true, withdrawn: false });

test("the account's records take the place of all that is here but the official lessons", async () => {
  await seedTopics(3, "subject", [
    { topic: "ordered", teacherPlanOrder: 7 },
    {
      topic: "edited",
      source: "local",
      teachingMethod: "mine",
      originalSnapshot: { source: "package", topic: "edited" },
    },
    { topic: "own", source: "local" },
  ]);
  await db.lessonContent.toCollection().modify({ _dirty: 1, _seq: 12 });

  expect(await takeAccountData(db, async () => saved, hasData)).toEqual(saved);
  expect(await db.students.count()).toBe(0);
  expect(await db.attendance.count()).toBe(0);
  expect(await getActiveClassroomId()).toBeUndefined();
  const topics = await db.lessonContent.orderBy("id").toArray();
  expect(topics).toMatchObject([
    { id: "edited", source: "package" },
    { id: "ordered", source: "package" },
  ]);
  for (const topic of topics)
    for (const trace of ["_seq", "_dirty", "teacherPlanOrder"]) expect(topic).not.toHaveProperty(trace);
  const settings = await readSettingsRow(db);
  expect(settings).toMatchObject({ syncAccountId: ACCOUNT, syncCursor: 0, syncEpoch: 5 });
  expect(settings).not.toHaveProperty("syncAccountChoice");
});

test.each([
  ["the file could not be written", async () => Promise.reject(new Error("full")), hasData, "failed", true],
  [
    "she doesn't see the file",
    async () => ({ ok: false, reason: "cancelled" }) as const,
    hasData,
    "cancelled",
    true,
  ],
  [
    "the account was deleted since",
    async () => saved,
    asked(403, { error: { code: "account_deleted" } }),
    "stale",
    false,
  ],
  [
    "the account was withdrawn since",
    async () => saved,
    asked(200, { hasServerData: false, withdrawn: true }),
    "stale",
    false,
  ],
])("nothing is deleted when %s", async (_case, save, transport, reason, isAskedAgain) => {
  expect(await takeAccountData(db, save, transport)).toEqual({ ok: false, reason });
  expect(await db.students.count()).toBe(3);
  expect((await readSettingsRow(db))?.syncAccountChoice !== undefined).toBe(isAskedAgain);
});

test("nothing is deleted when she has merged her records in another tab meanwhile", async () => {
  const save = async () => {
    await mergeIntoAccount(db);
    return saved;
  };
  expect(await takeAccountData(db, save, hasData)).toEqual({ ok: false, reason: "stale" });
  expect(await db.students.count()).toBe(3);
});

test("without a network her decision holds, and the records come later", async () => {
  const server = new SimulatedServer(Date.now, 500);
  vi.spyOn(server, "status").mockRejectedValue(new SyncNetworkError("offline"));
  expect(
    await takeAccountData(
      db,
      async () => saved,
      async () => server,
    ),
  ).toEqual(saved);
  expect(await db.students.count()).toBe(0);
});

test("a merge keeps everything and sends it all, but never to another account than she was asked about", async () => {
  expect(await mergeIntoAccount(db)).toEqual({ ok: true });
  expect(await db.students.count()).toBe(3);
  expect(await readSettingsRow(db)).toMatchObject({ syncAccountId: ACCOUNT, syncInitialUploadDone: false });
  expect(await mergeIntoAccount(db)).toEqual({ ok: false, reason: "no_choice" });

  const side = { classrooms: 1, students: 3 };
  await writeSyncSettings(db, {
    syncAccountChoice: {
      accountKey: "phone:0912",
      local: side,
      server: side,
      at: "2026-10-06T08:00:00.000Z",
    },
  });
  expect(await mergeIntoAccount(db)).toEqual({ ok: false, reason: "stale" });
  expect(await readSettingsRow(db)).not.toHaveProperty("syncAccountChoice");
});
