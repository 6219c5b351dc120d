import { beforeEach, expect, test, vi } from "vitest";
import { db } from "@/store/core/db";
import { acknowledgeNotice, readSettingsRow, writeSyncSettings } from "@/store/core/settings-row";
import { isReadOnlyMode } from "@/store/core/write-guards";
import { repositories } from "@/store/repositories/repositories";
import { freshDatabase } from "@/testing/database";
import { ScriptedServer } from "../simulation/scripted-server";
import { flushPendingNotice } from "./consent-notice";
import { SYNC_ENTITY_SETS } from "./pull/known-entities";
import { trackRound } from "./round-tracking";
import { type SyncAnswer, SyncNetworkError, type SyncTransport } from "./send/transport";
import { rejoinSync, withdrawSync } from "./withdrawal";

freshDatabase();

const NOW = Date.parse("2026-10-05T06:00:00Z");
const HOUR = 3_600_000;

beforeEach(async () => {
  vi.spyOn(console, "info").mockReturnValue();
  const { id } = await repositories.appSettings.create({});
  await db.appSettings.update(id, { phone: "0912" });
  await acknowledgeNotice(db);
});

type Given = [status: number, code?: string, retryAfter?: string] | "offline";

/** A server that gives the same answers in turn, whatever it is asked. */
function transportOf(answers: Given[], body: object = {}) {
  const ask = vi.fn(async (): Promise<SyncAnswer<never>> => {
    const answer = answers.shift();
    if (!answer || answer === "offline") throw new SyncNetworkError("offline");
    const [status, code, retryAfter = null] = answer;
    const json = code ? { error: { code } } : body;
    return { status, headers: { retryAfter, replayed: false }, json: json as never };
  });
  const transport: Partial<SyncTransport> = { notice: ask, withdraw: ask, rejoin: ask };
  return { ask, transport: transport as SyncTransport };
}

test.each<[string, Given, string, number | undefined]>([
  ["accepted", [200], "sent", undefined],
  ["an account without synchronisation", [403, "sync_not_enabled"], "deferred", 6 * HOUR],
  ["a server in trouble", [500, "broken"], "deferred", 60_000],
  ["a server that asks for more time", [503, "busy", "120"], "deferred", 120_000],
  ["a call that it doesn't understand", [404, "not_found"], "deferred", 24 * HOUR],
  ["no network", "offline", "offline", undefined],
])("the consent is told to the server: %s", async (_, answer, outcome, waitMs) => {
  const { ask, transport } = transportOf([answer]);
  const flush = () => flushPendingNotice(db, transport, () => NOW);
  expect(await Promise.all([flush(), flush()])).toEqual([outcome, outcome]);
  expect(ask).toHaveBeenCalledOnce();
  expect((await readSettingsRow(db))?.syncNoticeRetryAt).toBe(waitMs && NOW + waitMs);
  if (waitMs) expect(await flush()).toBe("cooldown");
  // The clock ran a year ahead.
  if (waitMs) expect(await flushPendingNotice(db, transport, () => NOW - 365 * 24 * HOUR)).toBe("offline");
  if (outcome === "sent") expect(await flush()).toBe("not_pending");
});

test("a consent waits for a phone number, and ends with a withdrawal", async () => {
  const { transport } = transportOf([[403, "sync_withdrawn"]]);
  const [row] = await db.appSettings.toArray();
  await db.appSettings.update(row?.id ?? "", { phone: "" });
  expect(await flushPendingNotice(db, transport)).toBe("waiting_phone");
  await db.appSettings.update(row?.id ?? "", { phone: "0912" });
  expect(await flushPendingNotice(db, null)).toBe("not_registered");
  expect(await flushPendingNotice(db, transport)).toBe("withdrawn");
  expect(isReadOnlyMode(db.name)).toBe(true);
});

test.each<[string, Given, object]>([
  ["agreed", [200], { ok: true, purgeAfter: "2026-11-04T06:00:00.000Z" }],
  ["nothing is there", [403, "sync_not_enabled"], { ok: true, purgeAfter: null }],
  ["signed out", [401, "unauthorized"], { ok: false, error: "unauthorized" }],
  ["deleted", [403, "account_deleted"], { ok: false, error: "account_deleted" }],
  ["busy", [503, "busy"], { ok: false, error: "busy" }],
  ["broken", [500, "broken"], { ok: false, error: "server" }],
  ["no network", "offline", { ok: false, error: "offline" }],
])("records leave the server: %s", async (_, answer, result) => {
  const { transport } = transportOf([answer], { purgeAfter: "2026-11-04T06:00:00.000Z" });
  expect(await withdrawSync(db, transport, { now: () => NOW })).toEqual(result);
  expect(isReadOnlyMode(db.name)).toBe("purgeAfter" in result);
});

test("what the server alone holds comes here before it is deleted there, and nothing more goes up", async () => {
  const server = new ScriptedServer();
  const payload = { classroomId: "c", lastName: "there" };
  const editedAt = new Date().toISOString();
  await server.takeFromElsewhere({
    entity: "students",
    id: "s1",
    op: "upsert",
    baseSeq: 0,
    editedAt,
    payload,
  });
  await writeSyncSettings(db, {
    syncAccountId: "phone:0912",
    syncInitialUploadDone: true,
    knownSyncEntities: [...SYNC_ENTITY_SETS.app],
    syncServerGen: "before the server was set back to a copy",
  });
  await db.students.add({ id: "s2", _dirty: 1 } as never);

  const pull = vi.spyOn(server, "pull").mockRejectedValueOnce(new SyncNetworkError("TypeError"));
  pull.mockResolvedValueOnce({ status: 503, headers: { retryAfter: null, replayed: false }, json: null });
  for (const error of ["offline", "busy", "busy"])
    expect(await withdrawSync(db, server)).toEqual({ ok: false, error });
  expect([server.isWithdrawn, isReadOnlyMode(db.name)]).toEqual([false, false]);

  const afterPull = vi.fn();
  expect(await withdrawSync(db, server, { afterPull })).toMatchObject({ ok: true });
  expect([pull.mock.calls.length, afterPull.mock.calls.length, server.batches.length]).toEqual([4, 1, 0]);
  expect(await db.students.get("s1")).toMatchObject({ lastName: "there" });
});

test("a withdrawal doesn't wait for the first upload", async () => {
  let endUpload = () => {};
  trackRound(db.name, new Promise<void>((resolve) => (endUpload = resolve)));
  await writeSyncSettings(db, { syncAccountId: "phone:0912", syncInitialUploadDone: false });
  expect(await withdrawSync(db, new ScriptedServer())).toMatchObject({ ok: true });
  endUpload();
  trackRound(db.name);
});

test.each<[string, Given[], object, number]>([
  ["agreed after a while", [[202, undefined, "10"], [202], [200]], { ok: true, server: "cleared" }, 12_000],
  ["nothing was withdrawn", [[409, "sync_not_withdrawn"]], { ok: true, server: "none" }, 0],
  [
    "busy for too long",
    [
      [202, undefined, "30"],
      [202, undefined, "30"],
    ],
    { ok: false, error: "busy" },
    30_000,
  ],
  ["refused", [[401, "token_expired"]], { ok: false, error: "unauthorized" }, 0],
])("records return: %s", async (_, answers, result, waited) => {
  await writeSyncSettings(db, { syncWithdrawn: true });
  let time = NOW;
  const sleep = async (ms: number) => {
    time += ms;
  };
  const { transport } = transportOf(answers);
  expect(await rejoinSync(db, transport, { now: () => time, sleep })).toMatchObject(result);
  expect(time - NOW).toBe(waited);
  expect((await readSettingsRow(db))?.syncWithdrawn).toBe(!("server" in result));
});
