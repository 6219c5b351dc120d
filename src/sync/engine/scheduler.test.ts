import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { replaceClock } from "@/platform/clock";
import { registerPendingWork } from "@/shell/classroom/pending-work";
import { getSyncStatus, isCaughtUp, patchSyncStatus, subscribeSyncStatus } from "@/shell/status/sync-status";
import { db } from "@/store/core/db";
import { NOTICE_VERSION, writeSyncSettings } from "@/store/core/settings-row";
import { repositories } from "@/store/repositories/repositories";
import { freshDatabase } from "@/testing/database";
import { setPageVisible } from "@/testing/fake-browser";
import { requestSyncRound, startSyncEngine, stopSyncEngine } from "./scheduler";
import { type SyncAnswer, SyncNetworkError, type SyncTransport } from "./send/transport";

freshDatabase();

const SECOND = 1000;
const MINUTE = 60 * SECOND;
let time: number;

beforeEach(async () => {
  vi.spyOn(console, "info").mockReturnValue();
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  time = Date.parse("2026-10-05T06:00:00Z");
  replaceClock(() => time);
  const { id } = await repositories.appSettings.create({});
  await db.appSettings.update(id, { phone: "0912", deviceToken: "token" });
  await writeSyncSettings(db, {
    syncNoticeAckVersion: NOTICE_VERSION,
    syncAccountId: "phone:0912",
    syncInitialUploadDone: true,
    syncRepairVersion: 1,
    syncCursor: 5,
  });
});
afterEach(() => {
  stopSyncEngine();
  vi.useRealTimers();
  replaceClock();
  vi.restoreAllMocks();
});

type Answer = "offline" | { status: number; code: string } | { changes: object[] } | (() => void);

/** A running engine whose first round is over. The answers are those to its rounds, in turn; later ones bring nothing. */
async function start(...answers: Answer[]) {
  let rounds = 0;
  const transport: Partial<SyncTransport> = {
    async pull(cursor): Promise<SyncAnswer<never>> {
      const answer = answers[rounds++] ?? { changes: [] };
      if (answer === "offline") throw new SyncNetworkError("offline");
      if (typeof answer === "function") answer();
      const json =
        "status" in answer
          ? { error: { code: answer.code } }
          : { changes: [], nextCursor: cursor + 1, ...answer };
      const status = "status" in answer ? answer.status : 200;
      return { status, headers: { retryAfter: null, replayed: false }, json: json as never };
    },
  };
  await startSyncEngine(db, { transport: transport as SyncTransport }, () => () => {});
  await statusOf(() => rounds > 0 && getSyncStatus().phase !== "running");
  return {
    rounds: () => rounds,
    /** Lets time pass, and a round that begins by then come to its end. */
    async pass(ms: number) {
      time += ms;
      vi.advanceTimersByTime(ms);
      await statusOf(() => getSyncStatus().phase !== "running");
    },
    async ask(trigger: Parameters<typeof requestSyncRound>[0]) {
      requestSyncRound(trigger);
      await statusOf(() => getSyncStatus().phase !== "running");
    },
  };
}

/** Without a timer, for those stand still. */
function statusOf(isReached: () => boolean): Promise<void> {
  return new Promise((resolve) => {
    const look = () => {
      if (!isReached()) return;
      stop();
      resolve();
    };
    const stop = subscribeSyncStatus(look);
    look();
  });
}

test("several writes go up in one round, some seconds after the last of them", async () => {
  const { rounds, pass, ask } = await start();
  for (let write = 0; write < 3; write++) {
    await ask("write");
    await pass(2 * SECOND);
  }
  expect(rounds()).toBe(1);
  await pass(3 * SECOND);
  expect(rounds()).toBe(2);
});

test("rounds come quickly after other devices were at work, and seldom otherwise or in a hidden page", async () => {
  const news = { seq: 6, entity: "students", id: "s", deleted: false, payload: { lastName: "نادری" } };
  const { rounds, pass } = await start({ changes: [news] });
  await pass(15 * SECOND);
  expect(rounds()).toBe(2);
  await pass(5 * MINUTE);
  expect(rounds()).toBe(3);
  await pass(59 * SECOND);
  expect(rounds()).toBe(3);
  setPageVisible(false);
  await pass(SECOND);
  expect(rounds()).toBe(3);
});

test("without a network the waits grow, until it is back", async () => {
  const { rounds, pass, ask } = await start("offline", "offline", "offline");
  expect(getSyncStatus()).toMatchObject({ phase: "stopped", reason: "backoff", nextRetryAt: time + 2000 });
  expect(isCaughtUp()).toBe(false);
  await ask("write");
  await pass(2 * SECOND);
  expect(rounds()).toBe(1);
  await pass(3 * SECOND);
  expect(rounds()).toBe(2);
  await pass(3 * SECOND);
  expect(rounds()).toBe(2);
  await ask("online");
  expect(rounds()).toBe(3);
  await ask("online");
  expect(getSyncStatus()).toMatchObject({ phase: "idle", reason: null });
  expect(isCaughtUp()).toBe(true);
});

test("a clock that is put back while a round waits doesn't make it wait longer", async () => {
  const { rounds, pass } = await start("offline");
  time -= 365 * 24 * 60 * MINUTE;
  await pass(2 * SECOND);
  expect(rounds()).toBe(2);
});

test("a server in trouble is left alone for a while, whatever the network does", async () => {
  const { rounds, pass, ask } = await start({ status: 500, code: "broken" });
  await ask("online");
  await pass(9 * MINUTE);
  expect(rounds()).toBe(1);
  await pass(MINUTE);
  expect(rounds()).toBe(2);
});

test("what needs the teacher waits for her", async () => {
  const { rounds, pass, ask } = await start({ status: 401, code: "token_expired" });
  expect(getSyncStatus()).toMatchObject({ phase: "stopped", reason: "token_expired", nextRetryAt: null });
  await ask("write");
  await ask("online");
  await pass(60 * MINUTE);
  expect(rounds()).toBe(1);

  const withdraw = registerPendingWork("note", "یادداشت");
  const phases: string[] = [];
  const stop = subscribeSyncStatus(() => phases.push(getSyncStatus().phase));
  await ask("foreground");
  await pass(5 * SECOND);
  stop();
  expect(phases).toEqual([]);
  withdraw();
  await pass(5 * SECOND);
  expect(getSyncStatus()).toMatchObject({ phase: "idle", reason: null });
});

test("who signs in again while the old sign-in is being refused needn't come back for it", async () => {
  const refusal = Object.assign(() => requestSyncRound("foreground"), { status: 401, code: "unauthorized" });
  const { rounds } = await start(refusal);
  await statusOf(() => getSyncStatus().phase === "idle");
  expect(rounds()).toBe(2);
});

test("the badge of the first upload goes when another tab has ended it, and with the engine", async () => {
  patchSyncStatus({ initialUpload: { sent: 1, total: 9 } });
  await start();
  expect(getSyncStatus().initialUpload).toBeNull();
  patchSyncStatus({ initialUpload: { sent: 1, total: 9 } });
  stopSyncEngine();
  expect(getSyncStatus().initialUpload).toBeNull();
});

test("nothing runs without consent, or after the end", async () => {
  const { rounds, pass, ask } = await start();
  stopSyncEngine();
  await ask("foreground");
  await pass(MINUTE);
  expect(rounds()).toBe(1);
  expect(getSyncStatus().phase).toBe("off");
  await writeSyncSettings(db, { syncNoticeAckVersion: undefined });
  expect(await startSyncEngine(db, {}, () => () => {})).toBe(false);
});
