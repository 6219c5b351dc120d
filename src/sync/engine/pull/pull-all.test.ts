import { beforeEach, expect, test, vi } from "vitest";
import { db } from "@/store/core/db";
import { createBaseEntity } from "@/store/core/ids";
import type { Attendance, LessonContent, Student } from "@/store/core/records";
import { readSettingsRow, writeSyncSettings } from "@/store/core/settings-row";
import type { PulledRecord, PulledSheet, SyncPullPage } from "@/store/core/wire";
import { repositories } from "@/store/repositories/repositories";
import { fixClock } from "@/testing/clock";
import { freshDatabase } from "@/testing/database";
import type { SyncAnswer, SyncTransport } from "../send/transport";
import type { PullContext } from "./ask-server";
import { SYNC_ENTITY_SETS } from "./known-entities";
import { pullAll } from "./pull-all";

freshDatabase();
const NOON = Date.parse("2026-10-05T12:00:00Z");
const at = (minute: number) => new Date(NOON + minute * 60_000).toISOString();

beforeEach(async () => {
  vi.spyOn(console, "info").mockReturnValue();
  await repositories.appSettings.create({});
  await writeSyncSettings(db, { syncCursor: 10, syncEpoch: 3, syncServerGen: "a" });
});

/** Without the kinds of later versions, which a first pull would fetch on their own. */
const ENTITIES = { ...SYNC_ENTITY_SETS, app: SYNC_ENTITY_SETS.baseline };

type Answer = Partial<SyncPullPage> | { refusal: number; code: string };

/** Pulls from a server that gives these answers in turn. */
async function pull(answers: (Answer | (() => Promise<Answer>))[], fields: Partial<PullContext> = {}) {
  const asked: string[] = [];
  const answer = <Body>(json: SyncAnswer<Body>["json"], status = 200): SyncAnswer<Body> => ({
    status,
    headers: { retryAfter: null, replayed: false },
    json,
  });
  const transport: Partial<SyncTransport> = {
    async status() {
      return answer({ lastSeq: answers.length ? 90 : 0 });
    },
    async pull(cursor, _limit, entities) {
      asked.push(entities ? `${cursor} ${entities}` : String(cursor));
      const given = answers.shift();
      if (!given) throw new Error("Nobody expects another question");
      const next = typeof given === "function" ? await given() : given;
      if ("refusal" in next) return answer({ error: { code: next.code } }, next.refusal);
      return answer({ gen: "a", serverTime: at(60), ...next });
    },
  };
  const result = await pullAll({
    db,
    transport: transport as SyncTransport,
    now: () => NOON,
    epoch: 3,
    entities: ENTITIES,
    pageSize: 500,
    ...fields,
  });
  return { ...result, asked };
}

const student = (id: string, fields: Partial<Student> = {}): Student => ({
  ...createBaseEntity(),
  id,
  personId: id,
  classroomId: "c",
  firstName: "سارا",
  lastName: "here",
  isActive: true,
  ...fields,
});
const pulled = (seq: number, id: string, fields: Partial<PulledRecord> = {}): PulledRecord => ({
  seq,
  entity: "students",
  id,
  deleted: false,
  payload: { classroomId: "c", lastName: "there", updatedAt: at(0) },
  t: NOON,
  ...fields,
});
const deletion = { deleted: true, payload: null };

test("a page is stored with the cursor behind it, but never over what is unsent or already here", async () => {
  await db.students.bulkAdd([
    student("unsent", { _dirty: 1 }),
    student("known", { _seq: 13 }),
    student("old", { _seq: 9 }),
    student("left"),
  ]);
  const { stats, asked, ok } = await pull([
    {
      changes: [
        pulled(11, "new"),
        pulled(12, "unsent"),
        pulled(13, "known"),
        pulled(14, "old"),
        pulled(15, "left", deletion),
        pulled(16, "never-here", deletion),
        pulled(17, "damaged", { corrupt: true }),
      ],
      nextCursor: 17,
      hasMore: true,
    },
    { changes: [{ ...pulled(18, "x"), entity: "timeCapsules" as "students" }], nextCursor: 18 },
  ]);
  expect(ok).toBe(true);
  expect(asked).toEqual(["10", "17"]);
  expect(stats).toMatchObject({
    applied: 3,
    skippedDirty: 1,
    alreadyHave: 1,
    corrupt: 1,
    unknown: 1,
    pages: 2,
  });
  const names = (await db.students.toArray()).map((row) => `${row.id} ${row.deletedAt ?? row.lastName}`);
  expect(names.sort()).toEqual(["known here", `left ${at(0)}`, "new there", "old there", "unsent here"]);
  expect((await readSettingsRow(db))?.syncCursor).toBe(18);
});

const mark = (studentId: string, fields: Partial<Attendance>): Attendance => ({
  ...createBaseEntity(),
  classroomId: "c",
  date: "2026-10-05",
  studentId,
  status: "present",
  ...fields,
});

test("a student with an unsent mark keeps it, the others on the sheet take theirs", async () => {
  await db.attendance.bulkAdd([mark("a", { _dirty: 1 }), mark("b", { _seq: 4 })]);
  const entry = { status: "absent", s: 12, t: NOON };
  const sheet: PulledSheet = {
    seq: 12,
    entity: "attendanceDay",
    id: "ad_c_2026-10-05",
    header: { classroomId: "c", date: "2026-10-05" },
    entries: { a: entry, b: entry, c: entry },
  };
  await pull([{ changes: [sheet], nextCursor: 12 }]);
  const rows = await db.attendance.where("[classroomId+date]").equals(["c", "2026-10-05"]).toArray();
  expect(rows.map((row) => `${row.studentId} ${row.status}`).sort()).toEqual([
    "a present",
    "b absent",
    "c absent",
  ]);
});

test("a server with other data is compared with all that is here, and keeps no older state than this device", async () => {
  fixClock(at(-2));
  await writeSyncSettings(db, { syncClockSkewMs: 180_000 });
  await db.students.bulkAdd([
    student("newer", { _seq: 8, updatedAt: at(5) }),
    student("newer by a slow clock", { _seq: 8, updatedAt: at(-2) }),
    student("older by another's clock", { _seq: 8, updatedAt: at(-1) }),
    student("refused", { _seq: 8, updatedAt: at(5), _syncErr: "record_too_large" }),
    student("older", { _seq: 9, updatedAt: at(-5) }),
    student("unsent", { _seq: 10, _dirty: 1 }),
  ]);
  const names = ["newer", "older", "refused", "newer by a slow clock", "older by another's clock"];
  const changes = names.map((name, index) => pulled(1001 + index, name));
  const page = { gen: "b", changes, nextCursor: 1005 };
  const first = await pull([page]);
  expect(first).toMatchObject({ ok: false, action: { reason: "backoff", retryAfterMs: 0 } });
  expect(await readSettingsRow(db)).toMatchObject({ syncEpoch: 4, syncCursor: 0, syncServerGen: "b" });
  expect(await db.students.get("unsent")).toMatchObject({ _seq: 10 });

  expect(await pull([page], { epoch: 4 })).toMatchObject({ ok: true, repairUpload: true });
  // Not as an answer to what the server has: another device may send something still newer first.
  expect(await db.students.get("newer")).toMatchObject({ lastName: "here", _dirty: 1, _seq: 0 });
  expect(await db.students.get("newer by a slow clock")).toMatchObject({ lastName: "here", _dirty: 1 });
  expect(await db.students.get("older")).toMatchObject({ lastName: "there", _seq: 1002 });
  expect(await db.students.get("older by another's clock")).toMatchObject({ lastName: "there", _seq: 1005 });
  expect(await db.students.get("refused")).toMatchObject({ lastName: "here", _dirty: 1 });
  expect(await db.students.get("refused")).not.toHaveProperty("_syncErr");
  expect(await readSettingsRow(db)).toMatchObject({
    syncRepair: { phase: "upload", why: "reset" },
    syncInitialUploadDone: false,
    syncInitialAfterRestore: 4,
  });
});

test("an absence that the server has lost gives way to no student who was only left present since", async () => {
  const absent = { status: "absent", _seq: 8, updatedAt: at(-5) } as const;
  await db.attendance.bulkAdd([mark("left present", absent), mark("marked present", absent)]);
  const entry = { status: "present", s: 1001, t: NOON };
  const sheet: PulledSheet = {
    seq: 1001,
    entity: "attendanceDay",
    id: "ad_c_2026-10-05",
    header: { classroomId: "c", date: "2026-10-05" },
    entries: { "left present": entry, "marked present": entry },
    untouched: ["left present"],
  };
  const page = { gen: "b", changes: [sheet], nextCursor: 1001 };
  await pull([page]);
  await pull([page], { epoch: 4 });
  const rows = await db.attendance.orderBy("studentId").toArray();
  expect(rows).toMatchObject([
    { studentId: "left present", status: "absent", _dirty: 1, _seq: 0 },
    { studentId: "marked present", status: "present", _seq: 1001 },
  ]);
});

test("a log that ends before the cursor is read from its start, once, and gets what it lacks", async () => {
  const refusal = { refusal: 409, code: "cursor_ahead" };
  expect(await pull([refusal, { gen: "b", changes: [], nextCursor: 0 }])).toMatchObject({
    ok: true,
    asked: ["10", "0"],
    repairUpload: true,
  });
  await writeSyncSettings(db, { syncCursor: 10, syncEpoch: 3 });
  expect(await pull([refusal, refusal])).toMatchObject({
    ok: false,
    action: { reason: "server_error", detail: { code: "cursor_ahead_twice" } },
  });
});

test("an empty account is asked for no page, unless it has held something before", async () => {
  await writeSyncSettings(db, { syncCursor: 0, syncServerGen: undefined });
  expect(await pull([])).toMatchObject({ ok: true, asked: [], stats: { skippedEmpty: 1 } });
  await writeSyncSettings(db, { syncServerGen: "a" });
  expect(await pull([{ gen: "b", changes: [] }])).toMatchObject({ ok: false, asked: ["0"] });
  expect((await readSettingsRow(db))?.syncRepair).toMatchObject({ phase: "pull", why: "reset" });
});

test("nothing is written once the local state was reset", async () => {
  const restoreMeanwhile = async () => {
    await writeSyncSettings(db, { syncEpoch: 4 });
    return { changes: [pulled(11, "new")], nextCursor: 11 };
  };
  expect(await pull([restoreMeanwhile])).toMatchObject({ ok: false, action: "epoch" });
  expect(await db.students.count()).toBe(0);
  expect((await readSettingsRow(db))?.syncCursor).toBe(10);
});

test("the order of a topic waits for its package, and a reverted topic lets its package come again", async () => {
  const topic = {
    ...createBaseEntity(),
    id: "edited",
    source: "package",
    grade: 5,
    section: 2,
  } as LessonContent;
  await db.lessonContent.add({
    ...topic,
    _seq: 9,
    topic: "mine",
    editsByTeacher: true,
    originalSnapshot: { section: 2 },
  });
  await db.contentPackages.add({
    id: "g5-s2",
    grade: 5,
    section: 2,
    version: 7,
    topicCount: 1,
    installedAt: "",
  });
  const order = (seq: number, id: string, payload: object): PulledRecord => ({
    ...pulled(seq, id),
    entity: "lessonContent",
    payload: { orderOnly: 1, ...payload },
  });
  const { stats } = await pull([
    { changes: [order(11, "missing", { teacherPlanOrder: 4 }), order(12, "edited", {})], nextCursor: 12 },
  ]);
  expect(stats).toMatchObject({ orderOnlyMissing: 1, applied: 1 });
  expect((await readSettingsRow(db))?.syncPendingTeacherOrders).toEqual({
    epoch: 3,
    entries: { missing: { o: 4, s: 11 } },
  });
  expect(await db.lessonContent.get("edited")).toMatchObject({ editsByTeacher: false });
  expect(await db.contentPackages.get("g5-s2")).toMatchObject({ version: 6 });
});

test("records of a kind that an earlier version passed by are fetched from the start, unless the server can't", async () => {
  const baseline = ENTITIES.baseline.filter((name) => name !== "students");
  const entities = { ...ENTITIES, baseline };
  await writeSyncSettings(db, { knownSyncEntities: baseline, knownSyncEntitiesCursor: 10 });
  const page = { changes: [pulled(2, "early")], nextCursor: 2 };
  const first = await pull(
    [
      { ...page, entities: ["students"] },
      { changes: [], nextCursor: 10 },
    ],
    { entities },
  );
  expect(first.asked).toEqual(["0 students", "10"]);
  expect(await db.students.get("early")).toMatchObject({ lastName: "there" });
  expect((await readSettingsRow(db))?.knownSyncEntities).toContain("students");

  await writeSyncSettings(db, { knownSyncEntities: baseline });
  const unheard = await pull([page, { changes: [], nextCursor: 10 }], { entities });
  expect(unheard).toMatchObject({ ok: true, asked: ["0 students", "10"] });
  expect((await pull([{ changes: [], nextCursor: 10 }], { entities })).asked).toEqual(["10"]);
});
