import { expect, test } from "vitest";
import { db } from "@/store/core/db";
import { createBaseEntity } from "@/store/core/ids";
import type { LessonContent } from "@/store/core/records";
import { readSettingsRow, writeSyncSettings } from "@/store/core/settings-row";
import { repositories } from "@/store/repositories/repositories";
import { freshDatabase } from "@/testing/database";
import { readTable, seedAttendance, seedClassroom, seedStudents, seedTimetable } from "@/testing/seed";
import { hasServerSeqs, isOnboardingOnly, localCounts, switchLocalDataToAccount } from "./account-switch";

freshDatabase();

const TIME = "2026-11-09T08:00:00.000Z";
const NEW = "phone:09120000000";

test.each([0, 4])(
  "from epoch %i on adopted rows forget the other account's sequences and keep what is unsent",
  async (epoch) => {
    const students = await seedStudents(await seedClassroom(), 5);
    await db.students.bulkPut(
      students.map((student, index) => ({
        ...student,
        ...(index < 3 && { _seq: 40 + index }),
        ...(index % 2 === 0 && { _dirty: 1 }),
        ...(index === 4 && { _syncErr: "invalid_id" }),
      })),
    );
    await writeSyncSettings(db, { syncEpoch: epoch, syncCursor: 90, syncLostCount: 2, syncServerGen: "old" });
    await switchLocalDataToAccount(db, NEW, TIME, "adopt", await hasServerSeqs(db));

    const rows = await db.students.bulkGet(students.map(({ id }) => id));
    expect(rows).toEqual(
      students.map((student, index) => ({
        ...student,
        ...(index % 2 === 0 && { _dirty: 1 }),
        ...(index === 4 && { _syncErr: "invalid_id" }),
      })),
    );
    const settings = await readSettingsRow(db);
    expect(settings).toMatchObject({
      syncAccountId: NEW,
      syncEpoch: epoch + 1,
      syncCursor: 0,
      syncLostCount: 0,
    });
    expect(settings).not.toHaveProperty("syncServerGen");
    expect(settings).not.toHaveProperty("syncInitialProgress");
  },
);

test("what the setup made makes room for the account's records", async () => {
  const classroom = await seedClassroom();
  const gone = { ...classroom, id: "gone", deletedAt: "2026-10-01T08:00:00.000Z" };
  await db.classrooms.add(gone);
  await seedTimetable(classroom);
  const teacher = await repositories.teacher.create({ fullName: "مریم نادری" });
  await switchLocalDataToAccount(db, NEW, TIME, "set_aside");

  expect(await db.classrooms.get(classroom.id)).toMatchObject({ deletedAt: TIME, updatedAt: TIME });
  expect(await db.classrooms.get(gone.id)).toEqual(gone);
  expect((await readTable("weeklySchedules")).every(({ deletedAt }) => deletedAt === TIME)).toBe(true);
  const kept = await db.teachers.get(teacher.id);
  expect(kept).toMatchObject({ fullName: "مریم نادری", deletedAt: null });
  expect(kept).not.toHaveProperty("_dirty");
  expect(await readSettingsRow(db)).toMatchObject({
    syncEpoch: 1,
    syncInitialUploadDone: false,
    syncInitialProgress: { tableIndex: 18, lastKey: null, sent: 0, total: 0 },
  });
});

function topic(fields: Partial<LessonContent>): LessonContent {
  return { ...createBaseEntity(), source: "package", planOrder: 1, ...fields } as LessonContent;
}

test.each<[string, boolean, () => Promise<unknown>]>([
  ["a classroom with its timetable", true, async () => seedTimetable(await seedClassroom())],
  ["topics as they were delivered", true, () => db.lessonContent.add(topic({}))],
  [
    "a deleted student",
    true,
    async () => seedStudents(await seedClassroom(), 1, { deletedAt: TIME } as object),
  ],
  ["a student", false, async () => seedStudents(await seedClassroom(), 1)],
  ["attendance", false, () => seedAttendance([{ id: "s", classroomId: "c" }], ["2026-11-09"])],
  ["a topic of the teacher's own", false, () => db.lessonContent.add(topic({ source: "local" }))],
  ["a topic that she has moved", false, () => db.lessonContent.add(topic({ teacherPlanOrder: 3 }))],
  ["a change that waits to be sent", false, () => db.lessonContent.add(topic({ _dirty: 1 }))],
])("no more than the setup makes: %s", async (_, expected, fill) => {
  await fill();
  expect(await isOnboardingOnly(db)).toBe(expected);
});

test("only what isn't deleted counts", async () => {
  const classroom = await seedClassroom();
  await seedStudents(classroom, 3);
  await seedStudents(classroom, 1, { deletedAt: TIME } as object);
  expect(await localCounts(db)).toEqual({ classrooms: 1, students: 3 });
});
