import { beforeEach, expect, test, vi } from "vitest";
import { currentTime } from "@/platform/clock";
import { deleteClassroom, restoreDeletedClassroom } from "@/setup/my-classrooms/classroom-deletion";
import { getActiveClassroomId } from "@/shell/classroom/active-classroom";
import { registerPendingWork } from "@/shell/classroom/pending-work";
import { getSyncStatus } from "@/shell/status/sync-status";
import { db } from "@/store/core/db";
import { NOTICE_VERSION, readSettingsRow, writeSyncSettings } from "@/store/core/settings-row";
import { isReadOnlyMode } from "@/store/core/write-guards";
import { repositories } from "@/store/repositories/repositories";
import { fixClock } from "@/testing/clock";
import { freshDatabase } from "@/testing/database";
import { loadAnew } from "@/testing/load-anew";
import { seedAttendance, seedClassroom, seedStudents, seedTimetable } from "@/testing/seed";
import { mergeIntoAccount } from "../account/account-choice";
import { buildBackupPayload } from "../backup/backup-payload";
import { restoreBackupPayload } from "../backup/restore-backup";
import { SimulatedServer } from "../simulation/simulated-server";
import { appAfterPull } from "./app-engine";
import { SYNC_ENTITY_SETS } from "./pull/known-entities";
import { pullAll } from "./pull/pull-all";
import { withSyncPaused } from "./round-tracking";
import { SyncNetworkError } from "./send/transport";
import { runSyncRound } from "./sync-round";
import { rejoinSync, withdrawSync } from "./withdrawal";

freshDatabase();

let server: SimulatedServer;
const round = () => runSyncRound({ db, transport: server });

beforeEach(() => {
  vi.spyOn(console, "info").mockReturnValue();
  server = new SimulatedServer(Date.now, 500);
});

async function signIn(phone = "09121234567") {
  const { id } = await repositories.appSettings.ensureSettings();
  await db.appSettings.update(id, { phone, deviceToken: "token" });
  await writeSyncSettings(db, { syncNoticeAckVersion: NOTICE_VERSION });
}

/** What the teacher has recorded on another device. */
async function fillAccount() {
  const classroom = {
    entity: "classrooms",
    id: "theirs",
    op: "upsert",
    payload: { name: "سوم ب", grade: 3 },
  };
  const student = { entity: "students", id: "student", op: "upsert", payload: { classroomId: "theirs" } };
  const deviceTime = new Date().toISOString();
  await server.push(JSON.stringify({ batchId: "theirs", deviceTime, changes: [classroom, student] }));
}

const liveClassrooms = async () => (await repositories.classroom.getAll()).map(({ id }) => id);

test("the first device uploads what it holds, and needn't fetch it back", async () => {
  await seedStudents(await seedClassroom(), 3);
  await signIn();
  const pull = vi.spyOn(server, "pull");
  expect(await round()).toMatchObject({ status: "ok", push: { sent: 4, applied: 4 }, pull: { applied: 0 } });
  expect(pull.mock.calls[0]?.[0]).toBe(4);
  expect(await readSettingsRow(db)).toMatchObject({
    syncAccountId: "phone:09121234567",
    syncInitialUploadDone: true,
    syncLastSuccessAt: expect.any(String),
  });
});

test("a device that was only set up takes over the account's records in one round", async () => {
  await fillAccount();
  await seedTimetable(await seedClassroom());
  await signIn();
  await getActiveClassroomId();
  const result = await runSyncRound({ db, transport: server, afterPull: appAfterPull });
  expect(result).toMatchObject({ status: "ok", push: { sent: 0 }, pull: { applied: 2 } });
  expect(await liveClassrooms()).toEqual(["theirs"]);
  expect([await getActiveClassroomId(), getSyncStatus().classroomNotice]).toEqual(["theirs", null]);
});

test("a backup restored on a new phone outlives what was deleted in the account", async () => {
  const classroom = await seedClassroom();
  await signIn();
  await round();
  const backup = await buildBackupPayload();
  await repositories.classroom.softDelete(classroom.id);
  await round();
  // A new phone has never synchronised.
  await writeSyncSettings(db, { syncAccountId: undefined });
  await restoreBackupPayload(backup);
  expect(await round()).toMatchObject({ status: "ok" });
  expect(await liveClassrooms()).toEqual([classroom.id]);
});

test("a backup restored while her records are off the server outlives what was deleted before", async () => {
  const classroom = await seedClassroom();
  await signIn();
  await round();
  const backup = await buildBackupPayload();
  await repositories.classroom.softDelete(classroom.id);
  await round();
  await withdrawSync(db, server);
  await restoreBackupPayload(backup);
  expect(await rejoinSync(db, server)).toMatchObject({ ok: true });
  expect(await round()).toMatchObject({ status: "ok" });
  expect(await liveClassrooms()).toEqual([classroom.id]);
});

test("what she has restored outlives the deletion also where a device that knows of it returns later", async () => {
  const classroom = await seedClassroom();
  await seedAttendance(await seedStudents(classroom, 2), ["2026-10-05"]);
  await signIn();
  await round();
  const backup = await buildBackupPayload();
  const push = vi.spyOn(server, "push");
  await deleteClassroom(classroom.id, classroom.name);
  await round();
  const deletions = push.mock.calls.flatMap(([body]) => JSON.parse(body).changes);
  await withdrawSync(db, server);
  await restoreBackupPayload(backup);
  await rejoinSync(db, server);
  await round();

  // It uploads everything anew, and of what was deleted the marks.
  const marks = deletions.filter(({ entity }) => entity === "attendanceDay");
  const changes = marks.map((change) => ({ ...change, baseSeq: 0 }));
  const deviceTime = new Date().toISOString();
  await server.push(JSON.stringify({ batchId: "theirs", deviceTime, changes }));
  await round();
  expect(await repositories.attendance.getByDate(classroom.id, "2026-10-05")).toHaveLength(2);
});

test("what a restored backup holds of a deleted class stays also where she joins it to the account's records", async () => {
  const classroom = await seedClassroom();
  const students = await seedStudents(classroom, 2);
  await seedAttendance(students, ["2026-10-05"]);
  await signIn();
  await round();
  const backup = await buildBackupPayload();
  await fillAccount();
  await deleteClassroom(classroom.id, classroom.name);
  await round();
  await writeSyncSettings(db, { syncAccountId: undefined });
  await restoreBackupPayload(backup);
  expect(await round()).toMatchObject({ reason: "account_switch" });
  await mergeIntoAccount(db);
  expect(await round()).toMatchObject({ status: "ok", push: { lost: 0 } });
  expect((await liveClassrooms()).sort()).toEqual([classroom.id, "theirs"].sort());
  expect(await repositories.student.getByClassroomId(classroom.id)).toHaveLength(2);
  expect(await repositories.attendance.getByDate(classroom.id, "2026-10-05")).toHaveLength(2);
  expect(await round()).toMatchObject({ push: { sent: 0 }, pull: { applied: 0 } });
});

test("where both hold records the teacher decides, and nothing moves before", async () => {
  await fillAccount();
  const classroom = await seedClassroom();
  await seedStudents(classroom, 2);
  await signIn();
  const stopped = { status: "stopped", reason: "account_switch", step: "account" };
  expect(await round()).toMatchObject({ ...stopped, detail: { code: "choice_asked" } });
  const status = vi.spyOn(server, "status");
  expect(await round()).toMatchObject({ ...stopped, detail: { code: "choice_pending" } });
  expect(status).not.toHaveBeenCalled();
  expect((await readSettingsRow(db))?.syncAccountChoice).toMatchObject({
    local: { classrooms: 1, students: 2 },
    server: { classrooms: 1, students: 1 },
  });
  expect(await liveClassrooms()).toEqual([classroom.id]);
});

test("a withdrawal on another device makes this one readable only, but not when she has returned meanwhile", async () => {
  await seedClassroom();
  await signIn();
  await round();
  await server.withdraw();
  const refuse = server.pull.bind(server);
  vi.spyOn(server, "pull").mockImplementationOnce(async (...question) => {
    await writeSyncSettings(db, { syncEpoch: 9 });
    return refuse(...question);
  });
  expect(await round()).toMatchObject({ status: "stopped", reason: "sync_withdrawn" });
  expect(isReadOnlyMode(db.name)).toBe(false);
  expect(await round()).toMatchObject({ status: "stopped", reason: "sync_withdrawn" });
  expect(isReadOnlyMode(db.name)).toBe(true);
  expect(await round()).toEqual({ status: "skipped", reason: "off" });
});

test("a student deleted elsewhere goes also where the page was closed in the middle of a withdrawal", async () => {
  server = new SimulatedServer(Date.now, 1);
  const [sara, ali] = await seedStudents(await seedClassroom(), 2);
  await signIn();
  await round();
  const push = server.push.bind(server);
  vi.spyOn(server, "push").mockImplementationOnce(async (body) => {
    await push(body);
    throw new SyncNetworkError("answer");
  });
  await repositories.student.update({ id: sara?.id ?? "", firstName: "سارا" });
  expect(await round()).toMatchObject({ status: "stopped", step: "push" });

  const theirs = { entity: "students", baseSeq: server.seq };
  const deletion = { ...theirs, id: sara?.id, op: "delete" };
  const edit = { ...theirs, id: ali?.id, op: "upsert", payload: { ...ali, firstName: "علی" } };
  const deviceTime = new Date().toISOString();
  await push(JSON.stringify({ batchId: "theirs", deviceTime, changes: [deletion, edit] }));
  const pull = server.pull.bind(server);
  vi.spyOn(server, "pull").mockImplementationOnce(pull).mockRejectedValueOnce(new Error("closed"));
  await expect(withdrawSync(db, server)).rejects.toThrow("closed");
  expect(await round()).toMatchObject({ status: "ok" });
  expect((await repositories.student.getAll()).map(({ id }) => id)).toEqual([ali?.id]);
});

/** Another device that was up to date. */
async function pushTheirs(changes: object[]) {
  const theirs = { op: "upsert", baseSeq: server.seq };
  const deviceTime = currentTime().toISOString();
  const body = {
    batchId: `theirs ${server.seq}`,
    deviceTime,
    changes: changes.map((change) => ({ ...theirs, ...change })),
  };
  await server.push(JSON.stringify(body));
}

test("a classroom comes back whole also from a device that didn't know all of it", async () => {
  const classroom = await seedClassroom();
  const [known] = await seedStudents(classroom, 1);
  await signIn();
  await round();
  await seedStudents(classroom, 1);
  await deleteClassroom(classroom.id, classroom.name);
  await round();
  await pushTheirs([
    { entity: "classrooms", id: classroom.id, payload: classroom },
    { entity: "students", id: known?.id, payload: known },
  ]);
  await round();
  expect(await repositories.student.getByClassroomId(classroom.id)).toHaveLength(2);
  await round();
  expect((await server.status()).json).toMatchObject({ counts: { students: 2 } });
});

test("what she deletes in a classroom that is back stays away on the device that had deleted both", async () => {
  const classroom = await seedClassroom();
  const [kept, removed] = await seedStudents(classroom, 2);
  await signIn();
  await round();
  await deleteClassroom(classroom.id, classroom.name);
  await round();
  const { _seq: baseSeq } = (await db.students.get(removed?.id ?? "")) ?? {};
  await pushTheirs([
    { entity: "classrooms", id: classroom.id, payload: classroom },
    { entity: "students", id: kept?.id, payload: kept },
    { entity: "students", id: removed?.id, op: "delete", baseSeq },
  ]);
  await pushTheirs([{ entity: "classrooms", id: classroom.id, payload: { ...classroom, name: "ب" } }]);
  await round();
  expect(await repositories.student.getByClassroomId(classroom.id)).toMatchObject([{ id: kept?.id }]);
});

test("what she has corrected in a classroom since it is back stands though she brings it back here, too", async () => {
  server = new SimulatedServer(() => currentTime().getTime(), 500);
  fixClock("2026-11-09T08:00:00Z");
  const classroom = await seedClassroom();
  const [student] = await seedStudents(classroom, 1);
  await signIn();
  await round();
  await deleteClassroom(classroom.id, classroom.name);
  await round();
  fixClock("2026-11-10T08:00:00Z");
  await pushTheirs([
    { entity: "classrooms", id: classroom.id, payload: classroom },
    { entity: "students", id: student?.id, payload: { ...student, firstName: "سارا" } },
  ]);
  fixClock("2026-11-11T08:00:00Z");
  await restoreDeletedClassroom(classroom.id);
  await round();
  expect(await repositories.student.getByClassroomId(classroom.id)).toMatchObject([{ firstName: "سارا" }]);
});

test("a classroom that was deleted twice brings along what went with either deletion", async () => {
  server = new SimulatedServer(Date.now, 1);
  const classroom = await seedClassroom();
  const [known] = await seedStudents(classroom, 2);
  await signIn();
  await round();
  const { _seq: baseSeq } = (await db.classrooms.get(classroom.id)) ?? {};
  await deleteClassroom(classroom.id, classroom.name);
  await round();

  // It comes back, but before all has arrived here an earlier deletion follows from a device that was offline.
  const student = { entity: "students", id: known?.id };
  await pushTheirs([
    { entity: "classrooms", id: classroom.id, payload: classroom },
    { ...student, payload: known },
    { entity: "students", id: "new", payload: known },
  ]);
  const pull = server.pull.bind(server);
  vi.spyOn(server, "pull")
    .mockImplementationOnce(pull)
    .mockImplementationOnce(pull)
    .mockRejectedValueOnce(new SyncNetworkError("offline"));
  expect(await round()).toMatchObject({ status: "stopped", step: "pull" });
  const earlier = { op: "delete", editedAt: new Date(Date.now() - 60 * 60_000).toISOString() };
  await pushTheirs([
    { entity: "classrooms", id: classroom.id, ...earlier, baseSeq },
    { ...student, ...earlier },
  ]);
  await round();
  await restoreDeletedClassroom(classroom.id);
  expect(await repositories.student.getByClassroomId(classroom.id)).toHaveLength(3);
});

test("a classroom that was deleted elsewhere long ago can be brought back where she still worked in it", async () => {
  const classroom = await seedClassroom();
  await signIn();
  await round();
  const editedAt = new Date(Date.now() - 40 * 24 * 60 * 60_000).toISOString();
  await pushTheirs([{ entity: "classrooms", id: classroom.id, op: "delete", editedAt }]);
  await seedStudents(classroom, 1);
  await round();
  expect(await liveClassrooms()).toEqual([]);
  await restoreDeletedClassroom(classroom.id);
  expect(await liveClassrooms()).toEqual([classroom.id]);
});

test("a classroom stays whole where she brings it back before all of its deletion has come", async () => {
  const classroom = await seedClassroom();
  const [student] = await seedStudents(classroom, 1);
  await signIn();
  await round();
  await pushTheirs([
    { entity: "classrooms", id: classroom.id, op: "delete" },
    { entity: "students", id: student?.id, op: "delete" },
  ]);
  await repositories.classroom.update({ id: classroom.id, name: "الف" });
  vi.spyOn(server, "pull").mockRejectedValueOnce(new SyncNetworkError("offline"));
  expect(await round()).toMatchObject({ status: "stopped", step: "pull" });
  expect(await liveClassrooms()).toEqual([]);
  expect(await restoreDeletedClassroom(classroom.id)).toBeGreaterThan(0);
  await round();
  expect(await liveClassrooms()).toEqual([classroom.id]);
  expect(await repositories.student.getByClassroomId(classroom.id)).toHaveLength(1);
});

test("a withdrawal fetches all that the server holds also while another tab has begun to", async () => {
  server = new SimulatedServer(Date.now, 1);
  await seedClassroom();
  await signIn();
  await round();
  await fillAccount();
  const { syncEpoch: epoch = 0 } = (await readSettingsRow(db)) ?? {};
  const otherTab = { db, transport: server, now: Date.now, epoch, entities: SYNC_ENTITY_SETS, pageSize: 1 };
  const pull = server.pull.bind(server);
  vi.spyOn(server, "pull")
    .mockImplementationOnce(async (...question) => {
      const page = await pull(...question);
      await pullAll(otherTab);
      return page;
    })
    .mockImplementationOnce(pull)
    .mockRejectedValueOnce(new SyncNetworkError("offline"));
  expect(await withdrawSync(db, server)).toMatchObject({ ok: true });
  expect(await db.students.get("student")).toMatchObject({ classroomId: "theirs" });
});

test("rounds keep away from each other, from unsaved input and from work on the whole data", async () => {
  await seedClassroom();
  await signIn();
  const first = round();
  expect(await round()).toEqual({ status: "skipped", reason: "busy" });
  expect(await first).toMatchObject({ status: "ok" });
  await withSyncPaused(async () => expect(await round()).toEqual({ status: "skipped", reason: "paused" }));
  const withdraw = registerPendingWork("note", "یادداشت");
  expect(await round()).toEqual({ status: "skipped", reason: "pending_work" });
  withdraw();
});

test("a round that a restore overtakes notes no success", async () => {
  await seedClassroom();
  await signIn();
  await round();
  await writeSyncSettings(db, { syncLastSuccessAt: undefined });
  await runSyncRound({
    db,
    transport: server,
    afterPull: () => writeSyncSettings(db, { syncEpoch: 9 }),
  });
  expect(await readSettingsRow(db)).not.toHaveProperty("syncLastSuccessAt");
});

test("what has come before the network broke off is followed up at once", async () => {
  server = new SimulatedServer(Date.now, 1);
  await fillAccount();
  await signIn();
  const pull = server.pull.bind(server);
  vi.spyOn(server, "pull").mockImplementationOnce(pull).mockRejectedValue(new SyncNetworkError("offline"));
  const afterPull = vi.fn(async () => {});
  expect(await runSyncRound({ db, transport: server, afterPull })).toMatchObject({ status: "stopped" });
  expect(afterPull).toHaveBeenCalledWith(expect.objectContaining({ classrooms: new Set(["theirs"]) }));
});

test.each(["answers", "breaks off"])(
  "a class that was renamed here and deleted elsewhere is followed up, though the server %s after that",
  async (rest) => {
    const { id } = await seedClassroom();
    await signIn();
    await round();
    await repositories.classroom.update({ id, name: "سوم الف" });
    await db.classrooms.update(id, { updatedAt: "2026-10-05T06:00:00.000Z" });
    const deletion = { entity: "classrooms", id, op: "delete", editedAt: "2026-10-05T07:00:00.000Z" };
    const deviceTime = new Date().toISOString();
    await server.push(
      JSON.stringify({ batchId: "theirs", deviceTime, changes: [{ ...deletion, baseSeq: 1 }] }),
    );
    if (rest !== "answers") vi.spyOn(server, "pull").mockRejectedValue(new SyncNetworkError("offline"));
    const afterPull = vi.fn(async () => {});
    expect(await runSyncRound({ db, transport: server, afterPull })).toMatchObject({ push: { lost: 1 } });
    expect(afterPull).toHaveBeenCalledWith(expect.objectContaining({ classrooms: new Set([id]) }));
  },
);

test("second rows for a student's day are merged at the first round of a week, however often the page is loaded", async () => {
  const classroom = await seedClassroom();
  await signIn();
  const day = { classroomId: classroom.id, studentId: "sara", date: "2026-10-03", status: "absent" as const };
  const time = {
    createdAt: "2026-10-03T06:00:00.000Z",
    updatedAt: "2026-10-03T06:00:00.000Z",
    deletedAt: null,
    version: 1,
  };
  const mergedAt = async (now: string, ids: string[]) => {
    await db.attendance.bulkAdd(ids.map((id) => ({ id, ...day, ...time })));
    const page = await loadAnew<typeof import("./sync-round")>("sync/engine/sync-round.ts");
    const result = await page.runSyncRound({ db, transport: server, now: () => Date.parse(now) });
    return "merged" in result && result.merged;
  };
  expect(await mergedAt("2026-10-08T06:00:00.000Z", ["a", "b"])).toBe(1);
  expect(await mergedAt("2026-10-09T06:00:00.000Z", ["c"])).toBe(0);
  expect(await mergedAt("2026-10-16T06:00:00.000Z", [])).toBe(1);
});
