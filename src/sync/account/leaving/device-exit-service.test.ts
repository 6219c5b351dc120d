import { beforeEach, expect, test, vi } from "vitest";
import type { SyncStopReason } from "@/shell/status/sync-status";
import { db } from "@/store/core/db";
import type { StudentNote } from "@/store/core/records";
import { readSettingsRow, writeSyncSettings } from "@/store/core/settings-row";
import { freshDatabase } from "@/testing/database";
import { installServer } from "@/testing/fake-server";
import { startSyncRepair } from "../../engine/pull/repair";
import { trackRound } from "../../engine/round-tracking";
import { stoppedRound } from "../../engine/stopped-round";
import { deviceExitService } from "./device-exit-service";
import { countUnsentChanges } from "./unsent-changes";

freshDatabase();

beforeEach(async () => {
  await db.appSettings.put({ id: "s", deviceToken: "token-1", syncInitialUploadDone: true } as never);
});

const note = (id: string, fields: object) => ({ id, version: 1, ...fields }) as StudentNote;

/** One note that waits, and whatever else is given. */
const write = (...rows: StudentNote[]) => db.studentNotes.bulkPut([note("waiting", { _dirty: 1 }), ...rows]);
const settle = (fields: object) => db.studentNotes.put(note("waiting", fields));

const FINISHED = { status: "ok", push: {}, pull: {}, merged: 0 } as never;
const stopped = (reason: SyncStopReason, retryAfterMs: number | null) =>
  stoppedRound("push", { kind: "stop", reason, retryAfterMs, detail: { http: 500, code: "" } });

function send(runRound: () => Promise<unknown>, isCancelled = () => false) {
  const onProgress = vi.fn();
  const round = vi.fn(runRound as never);
  return {
    onProgress,
    round,
    result: deviceExitService.sendPending({ runRound: round, busyMs: 0, onProgress, isCancelled }),
  };
}

test("counts what lies on this device alone", async () => {
  await write(note("sent", { _seq: 3 }), note("refused", { _syncErr: "invalid" }), note("never sent", {}));
  expect(await countUnsentChanges(db)).toEqual({ waiting: 1, refused: 1 });
  await db.appSettings.update("s", { syncInitialUploadDone: false });
  expect(await countUnsentChanges(db)).toEqual({ waiting: 2, refused: 1 });
});

test("what a server that was set back may have lost counts as unsent until it is compared", async () => {
  await db.appSettings.update("s", { syncEpoch: 1, syncInitialUploadDone: true });
  await db.studentNotes.bulkPut([note("sent", { _seq: 8 }), note("sent too", { _seq: 9 })]);
  expect(await countUnsentChanges(db)).toEqual({ waiting: 0, refused: 0 });
  await startSyncRepair(db, "reset", "b");
  expect(await countUnsentChanges(db)).toEqual({ waiting: 2, refused: 0 });
});

test("runs rounds until all is sent, also after one that only met a reset", async () => {
  await write();
  const rounds = [stopped("backoff", 0), FINISHED];
  const { result, onProgress, round } = send(async () => {
    if (rounds.length === 1) await settle({ _seq: 9 });
    return rounds.shift();
  });
  expect(await result).toEqual({ ok: true });
  expect(round).toHaveBeenCalledTimes(2);
  expect(onProgress.mock.calls).toEqual([[1], [1], [0]]);
});

test("asks the server once where nothing waits: it may have been set back to a copy since", async () => {
  await settle({ _seq: 9 });
  const { result, round, onProgress } = send(async () => {
    if ((await readSettingsRow(db))?.syncRepair) {
      await writeSyncSettings(db, { syncRepair: undefined });
      return FINISHED;
    }
    await startSyncRepair(db, "reset", "b");
    return stopped("backoff", 0);
  });
  expect(await result).toEqual({ ok: true });
  expect(round).toHaveBeenCalledTimes(2);
  expect(onProgress.mock.calls).toEqual([[0], [1], [0]]);
  expect(await send(async () => stopped("backoff", null)).result).toEqual({ ok: true });
});

test.each([
  ["sync_withdrawn", { syncWithdrawn: true }],
  ["account_deleted", {}],
  ["account_switch", { phone: "09120000000" }],
] as const)("what the account no longer holds lies here alone: %s", async (reason, learned) => {
  await settle({ _seq: 9 });
  await db.studentNotes.put(note("deleted", { _seq: 8, deletedAt: "2026-11-08T08:00:00.000Z" }));
  const { result } = send(async () => {
    await db.appSettings.update("s", learned);
    return stopped(reason, null);
  });
  expect(await result).toEqual({ ok: false, unsent: 1, reason });
});

test.each([
  ["off", { status: "skipped", reason: "off" }, 1],
  ["server_error", stopped("server_error", null), 1],
  ["backoff", stopped("backoff", null), 1],
  ["busy", { status: "skipped", reason: "pending_work" }, 40],
])("tells why changes stay here: %s", async (reason, outcome, rounds) => {
  await write();
  const { result, round } = send(async () => outcome);
  expect(await result).toEqual({ ok: false, unsent: 1, reason });
  expect(round).toHaveBeenCalledTimes(rounds);
});

test("what the server refuses stays here too", async () => {
  await write();
  const { result } = send(async () => {
    await settle({ _syncErr: "invalid" });
    return FINISHED;
  });
  expect(await result).toEqual({ ok: false, unsent: 1, reason: "rejected" });
});

test("waits for the round that runs, and starts none once she has changed her mind", async () => {
  await write();
  let end = () => {};
  trackRound(db.name, new Promise<void>((resolve) => (end = resolve)));
  let isCancelled = false;
  const { result, round } = send(
    async () => {
      setTimeout(() => {
        isCancelled = true;
        trackRound(db.name);
        end();
      });
      return { status: "skipped", reason: "busy" };
    },
    () => isCancelled,
  );
  expect(await result).toEqual({ ok: false, unsent: 1, reason: "cancelled" });
  expect(round).toHaveBeenCalledOnce();
});

test("a device with unsent changes is left only on purpose, and then signed out", async () => {
  const server = installServer();
  const wipe = vi.fn(async () => undefined);
  await write();
  expect(await deviceExitService.logout({ allowUnsent: false, wipe })).toEqual({
    ok: false,
    error: "unsent",
    unsent: 1,
  });
  expect([server.calls.length, wipe.mock.calls.length]).toEqual([0, 0]);
  expect(await deviceExitService.logout({ allowUnsent: true, wipe })).toEqual({ ok: true });
  expect(server.bodiesOf("POST /devices/revoke")).toEqual([{ deviceId: "device-1", logout: true }]);

  server.disconnect();
  expect(await deviceExitService.logout({ allowUnsent: true, wipe })).toEqual({ ok: true });
  const blocked = async () => "wipe_blocked" as const;
  expect(await deviceExitService.logout({ allowUnsent: true, wipe: blocked })).toEqual({
    ok: false,
    error: "wipe_blocked",
  });
});
