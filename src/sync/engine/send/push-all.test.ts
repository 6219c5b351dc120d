import { beforeEach, expect, test } from "vitest";
import { db } from "@/store/core/db";
import { createBaseEntity, isLive } from "@/store/core/ids";
import type { Attendance } from "@/store/core/records";
import { readSettingsRow, writeSyncSettings } from "@/store/core/settings-row";
import { repositories } from "@/store/repositories/repositories";
import { isSheetEntity, SHEET_TABLE, SYNC_TABLES } from "@/store/rules/sync-entities";
import { fixClock } from "@/testing/clock";
import { freshDatabase } from "@/testing/database";
import { seedAttendance, seedClassroom, seedStudents } from "@/testing/seed";
import { ScriptedServer } from "../../simulation/scripted-server";
import { countQueued } from "./gather-unsent";
import { runInitialUpload } from "./initial-upload";
import { pushAll } from "./push-all";

freshDatabase();

let server: ScriptedServer;
let classroomId: string;
beforeEach(async () => {
  server = new ScriptedServer();
  fixClock("2026-11-09T08:00:00Z");
  ({ id: classroomId } = await seedClassroom());
});

/** Students that the teacher has just added. */
const addStudents = (count: number) => seedStudents({ id: classroomId }, count, { _dirty: 1 } as object);
const rename = (id: string, firstName: string) => repositories.student.update({ id, firstName });
const push = () => pushAll(server.context());
const sizes = () => server.batches.map(({ changes }) => changes.length);

test("what the teacher has entered goes up once", async () => {
  const students = await addStudents(450);
  expect(await countQueued(db)).toBe(450);
  expect(await push()).toMatchObject({ ok: true, stats: { batches: 3, sent: 450, applied: 450, lost: 0 } });
  expect(await countQueued(db)).toBe(0);
  expect(await db.students.toArray()).toMatchObject(
    students.map(() => ({ _seq: expect.any(Number), version: 1 })),
  );
  expect(await push()).toMatchObject({ ok: true, stats: { batches: 0 } });
  expect(await readSettingsRow(db)).toMatchObject({
    syncServerGen: "1",
    syncClockSkewMs: 0,
    syncLostCount: 0,
  });
});

test.each(SYNC_TABLES)(
  "an unsent row of %s goes up, and with the first upload an old one, too",
  async (name) => {
    const fields = { classroomId, studentId: "sara", date: "2026-11-09", examId: "exam", source: "local" };
    await db.exams.add({ ...createBaseEntity(), id: "exam", classroomId } as never);
    const add = (id: string, own: object) =>
      db.table(name).put({ ...createBaseEntity(), ...fields, ...own, id });
    await add("unsent", { _dirty: 1 });
    await push();
    const isThere = ({ entity }: { entity: string }) =>
      entity === name || (isSheetEntity(entity) && SHEET_TABLE[entity] === name);
    expect(server.rows.some(isThere)).toBe(true);

    server = new ScriptedServer();
    await db.table(name).clear();
    await add("old", {});
    await runInitialUpload(server.context());
    expect(server.rows.some(isThere)).toBe(true);
  },
);

test("a row that is edited while it travels goes up again, as a reply to what was sent", async () => {
  const [student] = await addStudents(1);
  const id = student?.id ?? "";
  server.next(async (judge) => {
    const answer = await judge();
    await rename(id, "زهرا");
    return answer;
  });
  await push();
  expect(server.batches[1]?.changes).toMatchObject([{ id, baseSeq: 1, payload: { firstName: "زهرا" } }]);
  expect(await db.students.get(id)).toMatchObject({ firstName: "زهرا", _seq: 2 });
  expect(await countQueued(db)).toBe(0);
});

test("a lost answer leaves the same batch to be sent again, with the time of then", async () => {
  await addStudents(2);
  server.loseNextAnswer();
  expect(await push()).toMatchObject({ ok: false, action: "network", stats: { batches: 0 } });

  fixClock("2026-11-09T09:00:00Z");
  await addStudents(1);
  expect(await push()).toMatchObject({ ok: true, stats: { batches: 2, replayed: 1, applied: 3 } });
  const [first, again] = server.batches;
  expect(again).toEqual({ ...first, deviceTime: "2026-11-09T09:00:00.000Z" });
  expect(server.lastSeq).toBe(3);
});

const elsewhere = (id: string, firstName: string, editedAt: string) =>
  server.takeFromElsewhere({
    entity: "students",
    id,
    op: "upsert",
    baseSeq: 0,
    editedAt,
    payload: { firstName, classroomId, createdAt: editedAt, updatedAt: editedAt },
  });

test("a later edit of another device replaces hers, and she is told", async () => {
  const [student] = await addStudents(1);
  const id = student?.id ?? "";
  fixClock("2026-11-09T09:00:00Z");
  await elsewhere(id, "مریم", "2026-11-09T08:30:00.000Z");
  expect(await push()).toMatchObject({ ok: true, stats: { lost: 1, applied: 0 } });
  expect(await db.students.get(id)).toStrictEqual({
    id,
    classroomId,
    firstName: "مریم",
    createdAt: "2026-11-09T08:30:00.000Z",
    updatedAt: "2026-11-09T08:30:00.000Z",
    deletedAt: null,
    version: 2,
    _seq: 1,
  });
  expect((await readSettingsRow(db))?.syncLostCount).toBe(1);
});

test("an edit made while an earlier one loses isn't taken for a reply to the winner", async () => {
  const [student] = await addStudents(1);
  const id = student?.id ?? "";
  fixClock("2026-11-09T09:00:00Z");
  await elsewhere(id, "مریم", "2026-11-09T08:30:00.000Z");
  server.next(async (judge) => {
    const answer = await judge();
    // The clock of this device is behind: her edit is in truth the earlier one.
    fixClock("2026-11-09T08:10:00Z");
    await rename(id, "زهرا");
    fixClock("2026-11-09T09:00:00Z");
    return answer;
  });
  await push();
  expect(server.batches[1]?.changes).toMatchObject([{ baseSeq: 0, payload: { firstName: "زهرا" } }]);
  expect(await db.students.get(id)).toMatchObject({ firstName: "مریم" });
});

async function markDay(status: Attendance["status"]) {
  const students = await seedStudents({ id: classroomId }, 3);
  const rows = await seedAttendance(students, ["2026-11-09"]);
  await db.attendance.toCollection().modify({ status, _dirty: 1 });
  return rows;
}

/** Another device's later mark for a student on that day. */
const markElsewhere = (studentId: string) =>
  server.takeFromElsewhere({
    entity: "attendanceDay",
    id: `ad_${classroomId}_2026-11-09`,
    op: "patch",
    baseSeq: 0,
    payload: { classroomId, date: "2026-11-09" },
    entries: { [studentId]: { status: "late", editedAt: "2026-11-09T08:30:00.000Z" } },
  });

test("of a day's marks only the one that another device changed later is replaced", async () => {
  const [first, ...others] = await markDay("absent");
  fixClock("2026-11-09T09:00:00Z");
  await markElsewhere(first?.studentId ?? "");
  expect(await push()).toMatchObject({ stats: { sent: 1, applied: 2, lost: 1 } });
  expect(await db.attendance.get(first?.id ?? "")).toMatchObject({ status: "late", _seq: 1, version: 2 });
  for (const { id } of others)
    expect(await db.attendance.get(id)).toMatchObject({ status: "absent", _seq: 2 });
  expect(await countQueued(db)).toBe(0);
});

test("whoever was absent on another device stays so, though this one saved its first roll call later", async () => {
  const [sara, zahra] = await seedStudents({ id: classroomId }, 2);
  if (!sara || !zahra) throw new Error("No students");
  await server.takeFromElsewhere({
    entity: "attendanceDay",
    id: `ad_${classroomId}_2026-11-09`,
    op: "patch",
    baseSeq: 0,
    payload: { classroomId, date: "2026-11-09" },
    entries: {
      [sara.id]: { status: "absent", editedAt: "2026-11-09T07:00:00.000Z" },
      [zahra.id]: { status: "present", editedAt: "2026-11-09T07:00:00.000Z", _untouched: true },
    },
  });
  const day = { classroomId, date: "2026-11-09" };
  await repositories.attendance.bulkSave([
    { ...day, studentId: sara.id, status: "present" },
    { ...day, studentId: zahra.id, status: "absent" },
  ]);
  await push();
  const marks = await repositories.attendance.getByDate(classroomId, day.date);
  expect(new Map(marks.map(({ studentId, status }) => [studentId, status]))).toEqual(
    new Map([
      [sara.id, "absent"],
      [zahra.id, "absent"],
    ]),
  );
});

test("a mark that is made anew while its deletion loses doesn't leave the student with two", async () => {
  const [mark] = await markDay("absent");
  if (!mark) throw new Error("No mark");
  const { studentId, date } = mark;
  await repositories.attendance.softDelete(mark.id);
  fixClock("2026-11-09T09:00:00Z");
  await markElsewhere(studentId);
  server.next(async (judge) => {
    const answer = await judge();
    await repositories.attendance.create({ classroomId, studentId, date, status: "absent" });
    return answer;
  });
  await push();
  const rows = await db.attendance.where("studentId").equals(studentId).toArray();
  expect(rows.filter(isLive)).toMatchObject([{ status: "absent" }]);
  const sheet = server.rows.find(({ entity }) => entity === "attendanceDay");
  expect(sheet).toMatchObject({ entries: { [studentId]: { status: "absent" } } });
});

test("what the server refuses for good leaves the queue, until it is edited", async () => {
  const [student] = await addStudents(1);
  const id = student?.id ?? "";
  server.answerNext(200, { results: [{ id, status: "rejected", code: "record_too_large" }] });
  expect(await push()).toMatchObject({ ok: true, stats: { rejected: 1 } });
  const refused = await db.students.get(id);
  expect(refused).toMatchObject({ _syncErr: "record_too_large" });
  expect(refused).not.toHaveProperty("_dirty");
  expect(await push()).toMatchObject({ stats: { batches: 0 } });
  await rename(id, "زهرا");
  expect(await push()).toMatchObject({ stats: { applied: 1 } });
});

test("a batch that is too large is halved, and a change that is too large by itself is given up", async () => {
  await addStudents(9);
  server.answerNext(413, null);
  expect(await push()).toMatchObject({ ok: true, stats: { batches: 4, applied: 9 } });
  expect(sizes()).toEqual([9, 4, 4, 1]);

  const [student] = await addStudents(1);
  server.answerNext(413, null);
  expect(await push()).toMatchObject({ ok: true, stats: { localRejected: 1 } });
  expect(await db.students.get(student?.id ?? "")).toMatchObject({ _syncErr: "batch_too_large" });
});

test("what the server leaves unanswered goes up again in the same call", async () => {
  await addStudents(5);
  server.next((judge, { changes }) => {
    changes.splice(3);
    return judge();
  });
  expect(await push()).toMatchObject({ ok: true, stats: { sent: 5, applied: 5 } });
  expect(sizes()).toEqual([3, 2]);
});

test.each([
  [400, "client_error", undefined],
  [401, "unauthorized", "stored"],
  [503, "backoff", "stored"],
])(
  "after status %i the round stops, and the batch is kept only if it can ever be taken",
  async (status, reason, kept) => {
    await addStudents(1);
    server.answerNext(status, null);
    expect(await push()).toMatchObject({ ok: false, action: { kind: "stop", reason } });
    expect((await readSettingsRow(db))?.syncPendingBatch?.batchId).toBe(kept && server.batches[0]?.batchId);
    expect(await countQueued(db)).toBe(1);
  },
);

test("an answer with nothing in it stops the round", async () => {
  await addStudents(1);
  server.answerNext(200, null);
  expect(await push()).toMatchObject({
    action: { reason: "server_error", detail: { http: 200, code: "nothing_processed" } },
  });
});

test("after a restore the answer to what was there before changes nothing", async () => {
  const [student] = await addStudents(1);
  server.next(async (judge) => {
    const answer = await judge();
    await writeSyncSettings(db, { syncEpoch: 1 });
    return answer;
  });
  expect(await push()).toMatchObject({ ok: false, action: "epoch" });
  expect(await db.students.get(student?.id ?? "")).toStrictEqual(student);
});
