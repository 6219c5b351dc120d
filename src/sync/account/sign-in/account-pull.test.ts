import { beforeEach, expect, test, vi } from "vitest";
import { withLockIfFree } from "@/platform/locks";
import { getActiveClassroomId } from "@/shell/classroom/active-classroom";
import { db } from "@/store/core/db";
import { acknowledgeNotice, readSettingsRow } from "@/store/core/settings-row";
import { isReadOnlyMode } from "@/store/core/write-guards";
import { repositories } from "@/store/repositories/repositories";
import { freshDatabase } from "@/testing/database";
import { seedClassroom, seedStudents } from "@/testing/seed";
import { SimulatedServer } from "../../simulation/simulated-server";
import { probeServerData, pullAccountData } from "./account-pull";

freshDatabase();

let server: SimulatedServer;

beforeEach(async () => {
  vi.spyOn(console, "info").mockReturnValue();
  server = new SimulatedServer(Date.now, 500);
  const classroom = (id: string, fields: object) => ({
    entity: "classrooms",
    id,
    op: "upsert",
    payload: { name: id, grade: 3, ...fields },
  });
  const changes = [
    classroom("old", { createdAt: "2025-09-23T08:00:00.000Z", archivedAt: "2026-07-01T08:00:00.000Z" }),
    classroom("current", { createdAt: "2026-09-23T08:00:00.000Z" }),
  ];
  await server.push(JSON.stringify({ batchId: "theirs", deviceTime: new Date().toISOString(), changes }));
});

async function signIn() {
  await repositories.appSettings.ensureSettings();
  await repositories.appSettings.patch({ phone: "09123456789", deviceToken: "token" });
  await acknowledgeNotice(db);
}

test("a new phone opens in this year's class, with the first run behind it", async () => {
  await signIn();
  expect(await probeServerData(server)).toMatchObject({ kind: "has_data" });
  expect(await pullAccountData({ db, transport: server })).toEqual({ ok: true });
  expect(await getActiveClassroomId()).toBe("current");
  expect(await readSettingsRow(db)).toMatchObject({ onboardingCompleted: true });
});

test("a phone with records of its own goes on to the question about both", async () => {
  await seedStudents(await seedClassroom(), 2);
  await signIn();
  expect(await pullAccountData({ db, transport: server })).toEqual({ ok: true, choice: true });
  expect(await db.classrooms.count()).toBe(1);
});

test("she can still set up a class where her records leave the server while they are fetched", async () => {
  await signIn();
  await server.withdraw();
  const result = await pullAccountData({ db, transport: server });
  expect(result).toMatchObject({ ok: false, reason: "sync_withdrawn" });
  expect(isReadOnlyMode(db.name)).toBe(false);
});

test("while another tab synchronises it waits, and gives up in the end", async () => {
  await signIn();
  const sleep = vi.fn(async () => undefined);
  await withLockIfFree(`dorvik-sync:${db.name}`, async () => {
    const result = await pullAccountData({ db, transport: server, sleep, maxRounds: 3 });
    expect(result).toEqual({ ok: false, reason: "busy" });
  });
  expect(sleep).toHaveBeenCalledTimes(3);
});
