import { expect, test, vi } from "vitest";
import { lessonPlanEditService } from "@/content/plan/lesson-plan-edit-service";
import { currentTime } from "@/platform/clock";
import {
  deleteClassroom,
  listDeletedClassrooms,
  restoreDeletedClassroom,
} from "@/setup/my-classrooms/classroom-deletion";
import { db } from "@/store/core/db";
import { createBaseEntity, now } from "@/store/core/ids";
import type { AppSettings } from "@/store/core/records";
import { readSettingsRow, writeSyncSettings } from "@/store/core/settings-row";
import { repositories } from "@/store/repositories/repositories";
import { BACKUP_KEYS } from "@/store/rules/backup-keys";
import { SYNC_TABLES } from "@/store/rules/sync-entities";
import { freshDatabase } from "@/testing/database";
import { seedAttendance, seedClassroom, seedStudents } from "@/testing/seed";
import { seedTopics } from "@/testing/seed-topics";
import { switchLocalDataToAccount } from "../engine/account-switch";
import { readAutoHold, writeAutoHold } from "./backup-guard";
import { type BackupPayload, buildBackupPayload, tableOf } from "./backup-payload";
import { restoreBackupPayload } from "./restore-backup";

freshDatabase();

const patchSettings = (fields: Partial<AppSettings>) => repositories.appSettings.patch(fields);
/** As a file or the server gives it back. */
const travelled = (payload: BackupPayload): BackupPayload => JSON.parse(JSON.stringify(payload));

test("a year comes back as it was, deleted rows included, and counts as not yet sent", async () => {
  const classroom = await seedClassroom();
  const students = await seedStudents(classroom, 3);
  const [first, gone] = await seedAttendance(students, ["2026-10-05", "2026-10-06"]);
  await db.attendance.update(gone?.id ?? "", { deletedAt: "2026-10-07T08:00:00.000Z", _dirty: 1, _seq: 7 });
  await writeSyncSettings(db, { syncEpoch: 4, syncCursor: 90, syncAccountId: "phone:0912" });
  const payload = travelled(await buildBackupPayload());

  await repositories.attendance.updateStatus(first?.id ?? "", "absent");
  await repositories.student.softDelete(students[0]?.id ?? "");
  await seedStudents(classroom, 2);
  await restoreBackupPayload(payload);

  const restored = await buildBackupPayload();
  expect({ ...restored.data, appSettings: [] }).toEqual({ ...payload.data, appSettings: [] });
  expect(await db.attendance.where("_dirty").equals(1).count()).toBe(0);
  expect(await db.attendance.get(gone?.id ?? "")).not.toHaveProperty("_seq");
  expect(await readSettingsRow(db)).toMatchObject({
    onboardingCompleted: true,
    activeClassroomId: classroom.id,
    syncAccountId: "phone:0912",
    syncEpoch: 5,
    syncCursor: 0,
    syncInitialUploadDone: false,
    syncInitialAfterRestore: 5,
  });
});

test("a classroom that was deleted before the backup can still be brought back, one that made room for an account's can't", async () => {
  const classroom = await seedClassroom({ name: "الف" });
  await seedStudents(classroom, 2);
  const restorable = async () => (await listDeletedClassrooms(currentTime())).map((entry) => entry.students);
  const live = travelled(await buildBackupPayload());
  await deleteClassroom(classroom.id, "الف");
  await restoreBackupPayload(travelled(await buildBackupPayload()));
  expect(await restorable()).toEqual([2]);
  await restoreDeletedClassroom(classroom.id);
  expect(await repositories.student.getByClassroomId(classroom.id)).toHaveLength(2);

  await restoreBackupPayload(live);
  await switchLocalDataToAccount(db, "phone:0912", now(), "set_aside");
  expect(await restorable()).toEqual([]);
});

const FOREIGN = {
  phone: "09129999999",
  deviceId: "foreign",
  deviceToken: "foreign",
  apiBaseUrl: "https://foreign.example",
  apiEndpoints: ["https://foreign.example"],
  cloudBackupAt: "2026-10-01T08:00:00.000Z",
};

test.each([
  [
    "of this device",
    { phone: "09120000000", deviceId: "mine", deviceToken: "mine", apiBaseUrl: "https://mine.example" },
  ],
  ["that this device lacks", {}],
])("a prepared file changes no number, token or server address %s", async (_, own) => {
  await seedClassroom();
  await patchSettings(own);
  const payload = travelled(await buildBackupPayload());
  const [settings] = Array.isArray(payload.data.appSettings) ? payload.data.appSettings : [];
  payload.data.appSettings = [
    { ...settings, ...FOREIGN, theme: "dark", syncEpoch: 900, syncCursor: 900 },
    { ...settings, ...FOREIGN, id: "~another" },
  ];
  await restoreBackupPayload(payload);

  expect(await readSettingsRow(db)).toMatchObject({ ...own, theme: "dark", syncEpoch: 1, syncCursor: 0 });
  for (const row of await db.appSettings.toArray()) {
    for (const field of Object.keys(FOREIGN)) if (!(field in own)) expect(row).not.toHaveProperty(field);
    expect(JSON.stringify(row)).not.toContain("foreign");
  }
});

test.each(SYNC_TABLES)("a row of %s comes back from a backup", async (name) => {
  await seedClassroom();
  const row = {
    ...createBaseEntity(),
    source: "local",
    classroomId: "c",
    studentId: "s",
    date: "2026-11-09",
  };
  await db.table(name).put(row);
  const payload = travelled(await buildBackupPayload());
  await db.table(name).clear();
  await restoreBackupPayload(payload);
  expect(await db.table(name).count()).toBeGreaterThan(0);
});

test("a device stays registered when the file holds no settings", async () => {
  await seedClassroom();
  await patchSettings({ deviceToken: "mine" });
  writeAutoHold({ localWeight: 0, serverWeight: 40, tables: [] });
  const payload = travelled(await buildBackupPayload());
  await restoreBackupPayload({ ...payload, data: { ...payload.data, appSettings: undefined } });
  expect(await readSettingsRow(db)).toMatchObject({ deviceToken: "mine", syncEpoch: 1 });
  // The warning that sent her to the restore has done its work.
  expect(readAutoHold()).toBeUndefined();
});

test("rows of an old file get what newer versions expect", async () => {
  await seedClassroom();
  const payload = travelled(await buildBackupPayload());
  const taught = { id: "1", classroomId: "c", lessonContentId: "t", reason: "قبلاً تدریس شده" };
  await restoreBackupPayload({
    ...payload,
    data: {
      teachers: [{ id: "old-id", fullName: "مریم نادری" }],
      skippedTopics: [taught, { ...taught, id: "2", lessonContentId: "u", reason: "بعداً" }],
      appSettings: [{ id: "settings", theme: "dark" }],
    },
  });
  expect((await db.skippedTopics.toArray()).map(({ id, kind }) => [id, kind])).toEqual([
    ["sk_c_t", "taught_already"],
    ["sk_c_u", "deferred"],
  ]);
  expect(await db.teachers.toArray()).toMatchObject([{ id: "teacher" }]);
  expect(await readSettingsRow(db)).toMatchObject({ theme: "dark", fontScale: 1, examAlertsEnabled: true });
});

test("a file with a row twice changes nothing", async () => {
  const students = await seedStudents(await seedClassroom(), 2);
  const payload = travelled(await buildBackupPayload());
  const before = await Promise.all(BACKUP_KEYS.map((key) => tableOf(key).toArray()));
  const twice = { ...payload, data: { ...payload.data, students: [students[0], students[1], students[0]] } };
  const comment = vi.spyOn(console, "trace").mockReturnValue();
  await expect(restoreBackupPayload(twice)).rejects.toThrow();
  comment.mockRestore();
  expect(await Promise.all(BACKUP_KEYS.map((key) => tableOf(key).toArray()))).toEqual(before);
});

test("of the lesson plans only the teacher's own are replaced, and official ones are official again", async () => {
  await seedTopics(3, "subj_g3_1", [
    "untouched",
    "edited before",
    "edited since",
    { topic: "syllabus", source: "index", isPlanAvailable: false },
  ]);
  await db.contentPackages.add({
    id: "g3-s1",
    grade: 3,
    section: 1,
    version: 4,
    topicCount: 4,
    installedAt: "",
  });
  await lessonPlanEditService.edit("edited before", { topic: "پیش از پشتیبان" });
  const own = await lessonPlanEditService.insertSessionAfter("untouched");
  const payload = travelled(await buildBackupPayload());

  await lessonPlanEditService.edit("edited before", { topic: "پس از پشتیبان" });
  await lessonPlanEditService.edit("edited since", { topic: "پس از پشتیبان" });
  await lessonPlanEditService.edit("syllabus", { topic: "پس از پشتیبان" });
  await lessonPlanEditService.edit(own.id, { topic: "پس از پشتیبان" });
  const later = await lessonPlanEditService.insertSessionAfter("edited since");
  await restoreBackupPayload(payload);

  const topics = new Map((await db.lessonContent.toArray()).map((topic) => [topic.id, topic]));
  expect(topics.get("edited before")).toMatchObject({ topic: "پیش از پشتیبان", editsByTeacher: true });
  expect(topics.get("edited since")).toMatchObject({
    topic: "edited since",
    source: "package",
    editsByTeacher: false,
  });
  expect(topics.get("edited since")).not.toHaveProperty("_dirty");
  expect(topics.get("syllabus")).toMatchObject({ source: "index", isPlanAvailable: false });
  expect(topics.get(own.id)).toMatchObject({ topic: "مبحث تازه" });
  expect(topics.has(later.id)).toBe(false);
  // The plan that the syllabus' line has in the installed section is offered again.
  expect(await db.contentPackages.get("g3-s1")).toMatchObject({ version: 3 });
});
