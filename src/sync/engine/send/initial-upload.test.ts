import { beforeEach, expect, test } from "vitest";
import { getSyncStatus } from "@/shell/status/sync-status";
import { db } from "@/store/core/db";
import type { Classroom, Student } from "@/store/core/records";
import { readSettingsRow, writeSyncSettings } from "@/store/core/settings-row";
import { repositories } from "@/store/repositories/repositories";
import { fixClock } from "@/testing/clock";
import { freshDatabase } from "@/testing/database";
import { seedAttendance, seedClassroom, seedStudents, seedTimetable } from "@/testing/seed";
import { ScriptedServer } from "../../simulation/scripted-server";
import type { SyncedRow } from "../synced-row";
import { finishInitialUpload } from "./finish-initial-upload";
import { runInitialUpload } from "./initial-upload";
import { INITIAL_COMPLETE, isInitialCandidate } from "./initial-walk";
import type { PushContext } from "./push-context";

freshDatabase();

let server: ScriptedServer;
let classroom: Classroom;
let students: Student[];
beforeEach(async () => {
  server = new ScriptedServer();
  fixClock("2026-11-09T08:00:00Z");
  classroom = await seedClassroom();
  students = await seedStudents(classroom, 40);
});

const upload = (fields: Partial<PushContext> = {}) => runInitialUpload(server.context(fields));
const finish = () => finishInitialUpload(db, server, 0, () => 0);
const unsent = async () =>
  (
    await Promise.all(
      [db.students, db.attendance, db.weeklySchedules].map((table) =>
        table.filter((row) => row._seq === undefined).count(),
      ),
    )
  ).reduce((a, b) => a + b);
const small = { maxChanges: 7, maxBytes: 8000, maxRecordBytes: 8000 };

test("all that stood on the device goes up in pieces, and isn't fetched again", async () => {
  await seedTimetable(classroom);
  await seedAttendance(students, ["2026-11-07", "2026-11-08", "2026-11-09"]);
  await writeSyncSettings(db, {
    syncEchoTrack: { epoch: 0, ranges: [], tainted: false },
    knownSyncEntitiesCursor: 0,
  });
  expect(await finish()).toMatchObject({ ok: false, action: { detail: { code: "initial_incomplete" } } });

  expect(await upload({ limits: small })).toMatchObject({ ok: true, complete: true, stats: { lost: 0 } });
  expect(await unsent()).toBe(0);
  expect((await readSettingsRow(db))?.syncInitialProgress).toEqual({
    ...INITIAL_COMPLETE,
    sent: 186,
    total: 186,
  });
  expect(getSyncStatus().initialUpload).toEqual({ sent: expect.any(Number), total: 186 });

  expect(await finish()).toEqual({ ok: true });
  expect(getSyncStatus().initialUpload).toBeNull();
  const seq = server.lastSeq;
  const settings = await readSettingsRow(db);
  expect(settings).toMatchObject({
    syncInitialUploadDone: true,
    syncCursor: seq,
    knownSyncEntitiesCursor: seq,
  });
  expect(settings).not.toHaveProperty("syncEchoTrack");
});

test("a walk that the network breaks off goes on where it was", async () => {
  server.next((judge) => judge());
  server.loseNextAnswer();
  expect(await upload({ limits: { ...small } })).toMatchObject({ ok: false, action: "network" });
  expect(await upload({ limits: { ...small } })).toMatchObject({
    ok: true,
    complete: true,
    stats: { replayed: 1 },
  });
  const ids = server.batches.flatMap(({ changes }) => changes.map(({ id }) => id));
  const [, lost] = server.batches;
  expect(ids).toHaveLength(41 + (lost?.changes.length ?? 0));
});

test("what a batch leaves unanswered is walked over once more", async () => {
  server.next((judge, { changes }) => {
    changes.splice(3);
    return judge();
  });
  expect(await upload()).toMatchObject({ ok: true, complete: true, stats: { sent: 41 } });
  expect(await unsent()).toBe(0);
});

test("a restored backup replaces what the server got after it was made", async () => {
  const [student] = students;
  const id = student?.id ?? "";
  fixClock("2026-11-20T08:00:00Z");
  await server.takeFromElsewhere({
    entity: "students",
    id,
    op: "delete",
    baseSeq: 0,
    editedAt: "2026-11-19T08:00:00.000Z",
  });
  await writeSyncSettings(db, {
    syncEpoch: 4,
    syncInitialAfterRestore: 4,
    syncRestoredAt: "2026-11-20T08:00:00.000Z",
  });
  await db.students.update(students[1]?.id ?? "", { deletedAt: "2026-11-09T08:00:00.000Z" });
  expect(await upload({ epoch: 4 })).toMatchObject({ ok: true, stats: { applied: 40, lost: 0 } });
  expect(server.rows.find((stored) => stored.id === id)).toMatchObject({ deleted: false });
});

test.each(["goes up for the first time", "the server has lost"])(
  "whoever was only left present in a roll call that %s stays absent where another device has said so",
  async (why) => {
    const [sara, zahra] = students;
    if (!sara || !zahra) throw new Error("No students");
    const day = { classroomId: classroom.id, date: "2026-11-09" };
    await server.takeFromElsewhere({
      entity: "attendanceDay",
      id: `ad_${day.classroomId}_${day.date}`,
      op: "patch",
      baseSeq: 0,
      payload: day,
      entries: { [sara.id]: { status: "absent", editedAt: "2026-11-09T07:00:00.000Z" } },
    });
    await repositories.attendance.bulkSave([
      { ...day, studentId: sara.id, status: "present" },
      { ...day, studentId: zahra.id, status: "absent" },
    ]);
    // As an answer and the repair after it leave the rows.
    if (why === "the server has lost") await db.attendance.toCollection().modify({ _dirty: undefined });
    await upload();
    const marks = await repositories.attendance.getByDate(day.classroomId, day.date);
    expect(marks.map(({ status }) => status)).toEqual(["absent", "absent"]);
  },
);

const row = (fields: object): SyncedRow => ({ id: "r1", deletedAt: null, ...fields });
const gone = { deletedAt: "2026-11-09T08:00:00.000Z" };

test.each([
  ["a student", "students", {}, false, true],
  ["one whom the server knows", "students", { _seq: 0 }, false, false],
  ["one whom it refused", "students", { _syncErr: "invalid_id" }, false, false],
  ["a deleted student", "students", gone, false, false],
  ["a deleted lesson hour", "weeklySchedules", gone, false, true],
  ["a deleted lesson hour of a backup", "weeklySchedules", gone, true, false],
  ["one that was deleted after the restore", "weeklySchedules", { ...gone, _dirty: 1 }, true, true],
  ["a deleted mark", "attendance", gone, false, true],
  ["an official topic", "lessonContent", { source: "package" }, false, false],
  [
    "an official topic that was moved",
    "lessonContent",
    { source: "package", teacherPlanOrder: 3 },
    false,
    true,
  ],
  ["a topic of the teacher's", "lessonContent", { source: "local" }, false, true],
] as const)("the first upload and %s", (_, table, fields, afterRestore, isTaken) => {
  expect(isInitialCandidate(table, row(fields), { afterRestore })).toBe(isTaken);
});
