import { liveQuery } from "dexie";
import { expect, onTestFinished, test } from "vitest";
import { db } from "@/store/core/db";
import { createBaseEntity } from "@/store/core/ids";
import type { Classroom } from "@/store/core/records";
import { TeacherError } from "@/store/core/teacher-error";
import { refreshArchiveLock } from "@/store/core/write-guards";
import { repositories } from "@/store/repositories/repositories";
import { freshDatabase } from "@/testing/database";
import { seedClassroom, seedStudents } from "@/testing/seed";
import {
  adoptActiveClassroom,
  ensureActiveClassroomHydrated,
  getActiveClassroom,
  getActiveClassroomId,
  getActiveClassroomServerSnapshot,
  getActiveClassroomSnapshot,
  getClassroomSwitchGeneration,
  isArchivedClassroom,
  listClassrooms,
  partitionClassrooms,
  reconcileActiveClassroomAfterSync,
  refreshActiveClassroomStore,
  registerClassroomScopedCache,
  requireActiveClassroom,
  requireActiveClassroomId,
  restartActiveClassroomStore,
  shouldShowClassroomSwitcher,
  subscribeActiveClassroom,
  switchActiveClassroom,
} from "./active-classroom";

freshDatabase();

const ARCHIVED = "2026-09-01T00:00:00.000Z";
const day = (number: number) => `2026-10-0${number}T06:00:00.000Z`;

async function hydrate() {
  ensureActiveClassroomHydrated();
  await expect.poll(() => getActiveClassroomSnapshot().isHydrated).toBe(true);
  return getActiveClassroomSnapshot();
}

const softDelete = (id: string) => repositories.classroom.softDelete(id);
const storedChoice = async () => ({
  settings: (await repositories.appSettings.getSettings())?.activeClassroomId,
  flags: (await listClassrooms()).filter((row) => row.isActive).map((row) => row.id),
});

async function seedOn(number: number, fields?: Parameters<typeof seedClassroom>[0]) {
  const { id } = await seedClassroom(fields);
  await db.classrooms.update(id, { createdAt: day(number) });
  return id;
}

test("without any classroom there is no active one, and the look changes nothing in the database", async () => {
  expect(await getActiveClassroomId()).toBeUndefined();
  expect(await getActiveClassroom()).toBeUndefined();
  await expect(requireActiveClassroomId()).rejects.toThrow(new TeacherError("کلاس فعال یافت نشد"));
  expect(await hydrate()).toMatchObject({ activeClassroomId: undefined, classrooms: [] });
  expect(await reconcileActiveClassroomAfterSync()).toBeUndefined();
  expect(await db.appSettings.count()).toBe(0);
  expect(getActiveClassroomServerSnapshot()).toEqual({ classrooms: [], isHydrated: false });
});

test("a new page begins with the classroom chosen last", async () => {
  const chosen = await seedClassroom();
  await seedClassroom({ isActive: false });
  const generation = getClassroomSwitchGeneration();
  expect(await getActiveClassroomId()).toBe(chosen.id);
  expect(await hydrate()).toMatchObject({ activeClassroomId: chosen.id, classroom: chosen });
  expect(getClassroomSwitchGeneration()).toBe(generation);
});

test("a choice kept only by the classrooms' own marks counts too", async () => {
  const chosen = await seedClassroom();
  const settings = await repositories.appSettings.ensureSettings();
  await repositories.appSettings.update({ id: settings.id, activeClassroomId: undefined });
  await restartActiveClassroomStore();
  expect(await getActiveClassroomId()).toBe(chosen.id);
});

test.each([
  ["a switch", switchActiveClassroom],
  ["an adoption", adoptActiveClassroom],
])("%s stores the choice, empties the caches and tells the screens once", async (_, activate) => {
  await seedClassroom();
  const next = await seedClassroom({ isActive: false, name: "دانش" });
  await hydrate();
  const generation = getClassroomSwitchGeneration();
  const heard: string[] = [];
  const hear = (who: string) => () => heard.push(`${who} ${getActiveClassroomSnapshot().classroom?.name}`);
  registerClassroomScopedCache(hear("cache"));
  onTestFinished(subscribeActiveClassroom(hear("screen")));

  await activate(next.id);
  expect(await getActiveClassroomId()).toBe(next.id);
  expect(await storedChoice()).toEqual({ settings: next.id, flags: [next.id] });
  expect(getClassroomSwitchGeneration()).not.toBe(generation);
  expect(heard).toEqual(["cache دانش", "screen دانش"]);

  const after = getClassroomSwitchGeneration();
  await activate(next.id);
  expect(getClassroomSwitchGeneration()).toBe(after);
  expect(heard).toHaveLength(2);
});

test("a classroom that isn't there can't be chosen, and the old one stays", async () => {
  const { id } = await seedClassroom();
  const gone = await seedClassroom({ isActive: false });
  await softDelete(gone.id);
  const before = await hydrate();
  await expect(switchActiveClassroom(gone.id)).rejects.toThrow();
  expect(getActiveClassroomSnapshot()).toBe(before);
  expect(await storedChoice()).toEqual({ settings: id, flags: [id] });
});

test("of two switches in a row the later one holds, in memory as in the database", async () => {
  await seedClassroom();
  const [second, third] = [
    await seedClassroom({ isActive: false }),
    await seedClassroom({ isActive: false }),
  ];
  await hydrate();
  await Promise.all([switchActiveClassroom(second.id), switchActiveClassroom(third.id)]);
  expect(await getActiveClassroomId()).toBe(third.id);
  expect(await storedChoice()).toEqual({ settings: third.id, flags: [third.id] });
});

test("a deleted classroom stays the active one until the reconciliation, which names its successor", async () => {
  const active = await seedOn(1);
  await seedOn(2, { isActive: false, archivedAt: ARCHIVED });
  await seedOn(4, { isActive: false });
  const next = await seedOn(3, { isActive: false, name: "دانش" });
  await hydrate();
  const generation = getClassroomSwitchGeneration();

  await softDelete(active);
  await expect.poll(() => getActiveClassroomSnapshot().classrooms).toHaveLength(3);
  expect(await getActiveClassroomId()).toBe(active);
  await expect(requireActiveClassroom()).rejects.toThrow(new TeacherError("کلاس یافت نشد"));

  expect(await reconcileActiveClassroomAfterSync()).toEqual({ id: next, name: "دانش" });
  expect(getActiveClassroomSnapshot()).toMatchObject({
    activeClassroomId: next,
    classroom: { name: "دانش" },
  });
  expect(await storedChoice()).toEqual({ settings: next, flags: [next] });
  expect(getClassroomSwitchGeneration()).not.toBe(generation);
  expect(await reconcileActiveClassroomAfterSync()).toBeUndefined();
});

test("an archived classroom takes over only when there is no other, and nothing when none is left", async () => {
  const active = await seedClassroom();
  const old = await seedClassroom({ isActive: false, archivedAt: ARCHIVED });
  await hydrate();
  await softDelete(active.id);
  expect(await reconcileActiveClassroomAfterSync()).toMatchObject({ id: old.id });
  await db.classrooms.clear();
  expect(await reconcileActiveClassroomAfterSync()).toBeUndefined();
  expect(await getActiveClassroomId()).toBeUndefined();
  expect((await storedChoice()).settings).toBeUndefined();
});

test("a page that starts after its classroom vanished opens with another one", async () => {
  const active = await seedClassroom();
  const next = await seedClassroom({ isActive: false });
  await softDelete(active.id);
  expect((await hydrate()).activeClassroomId).toBe(next.id);
});

test("lists follow every change by themselves; equal data keep the same snapshot", async () => {
  const classroom = await seedClassroom({ name: "امید" });
  const before = await hydrate();
  await refreshActiveClassroomStore();
  expect(getActiveClassroomSnapshot()).toBe(before);
  await repositories.classroom.update({ id: classroom.id, name: "دانش" });
  await expect.poll(() => getActiveClassroomSnapshot().classroom?.name).toBe("دانش");
  expect((await getActiveClassroom())?.name).toBe("دانش");
  expect(await listClassrooms()).toMatchObject([{ name: "دانش" }]);
});

test.each([
  ["", () => Promise.resolve()],
  [" as she goes there", switchActiveClassroom],
])("a classroom unarchived in another tab%s takes records here too", async (_, go) => {
  const { id } = await seedClassroom({ archivedAt: ARCHIVED });
  await refreshArchiveLock(db);
  const [student] = await seedStudents({ id }, 1);
  await hydrate();
  await db.classrooms.update(id, { archivedAt: undefined });
  await go(id);
  const write = () => repositories.student.update({ id: student?.id ?? "", firstName: "آوا" });
  await expect.poll(() => write().then(() => "stored", String)).toBe("stored");
});

test.each([
  ["refreshing", () => refreshActiveClassroomStore()],
  ["reconciling", () => reconcileActiveClassroomAfterSync()],
  ["adopting", (id: string) => adoptActiveClassroom(id)],
])("%s lets a classroom unarchived elsewhere take records again", async (_, operation) => {
  const { id } = await seedClassroom({ archivedAt: ARCHIVED });
  await refreshArchiveLock(db);
  const [student] = await seedStudents({ id }, 1);
  await db.classrooms.update(id, { archivedAt: undefined });
  await operation(id);
  await repositories.student.update({ id: student?.id ?? "", firstName: "آوا" });
});

test.each([
  ["oldest one", 0],
  ["one chosen there", 1],
])("a tab whose classroom was deleted in another tab goes on with the %s", async (_, place) => {
  const active = await seedClassroom();
  const others = [await seedOn(1, { isActive: false }), await seedOn(2, { isActive: false })];
  await hydrate();
  await softDelete(active.id);
  if (place) await repositories.appSettings.patch({ activeClassroomId: others[place] });
  const otherTab = new BroadcastChannel("dorvik-classrooms");
  onTestFinished(() => otherTab.close());
  otherTab.postMessage({ type: "changed" });
  await expect.poll(() => getActiveClassroomSnapshot().classroom?.id).toBe(others[place]);
});

test("a live query may ask for the active classroom without waking at every change of the settings", async () => {
  const { id } = await seedClassroom();
  const answers: (string | undefined)[] = [];
  const read = async () => {
    const classroomId = await getActiveClassroomId();
    await db.students.where({ classroomId }).count();
    return classroomId;
  };
  const subscription = liveQuery(read).subscribe((answer) => answers.push(answer));
  onTestFinished(() => subscription.unsubscribe());
  await expect.poll(() => answers).toEqual([id]);

  const settings = await repositories.appSettings.ensureSettings();
  await repositories.appSettings.update({ id: settings.id, fontScale: 1.2 });
  await seedStudents({ id }, 1);
  await expect.poll(() => answers).toHaveLength(2);
  await db.transaction("r", db.students, async () => {
    await getActiveClassroomId();
    expect(await db.students.count()).toBe(1);
  });
});

test("current and archived classrooms keep one order each", () => {
  const row = (id: string, fields: Partial<Classroom>): Classroom => ({
    ...createBaseEntity(),
    ...{ id, name: "", grade: 1, academicYear: "", isActive: false },
    ...fields,
  });
  const { current, archived } = partitionClassrooms([
    row("late", { createdAt: day(3) }),
    row("old-late", { createdAt: day(2), archivedAt: ARCHIVED }),
    row("early", { createdAt: day(1) }),
    row("old-early", { createdAt: day(1), archivedAt: ARCHIVED }),
  ]);
  expect(current.map(({ id }) => id)).toEqual(["early", "late"]);
  expect(archived.map(({ id }) => id)).toEqual(["old-early", "old-late"]);
  expect(isArchivedClassroom(archived[0])).toBe(true);
  expect(isArchivedClassroom(undefined)).toBe(false);
  expect([0, 1, 2].map(shouldShowClassroomSwitcher)).toEqual([false, false, true]);
});
