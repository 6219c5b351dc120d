import { expect, onTestFinished, test } from "vitest";
import { db } from "@/store/core/db";
import { isLive } from "@/store/core/ids";
import type { WeeklySchedule } from "@/store/core/records";
import { ArchivedClassroomError, refreshArchiveLock, setReadOnlyMode } from "@/store/core/write-guards";
import { freshDatabase } from "@/testing/database";
import { seedClassroom, seedTimetable } from "@/testing/seed";
import { DexieWeeklyScheduleRepository, type SlotInput } from "./weekly-schedule-repository";

freshDatabase();
const schedules = new DexieWeeklyScheduleRepository();

const third: SlotInput = { classroomId: "class", dayOfWeek: 2, lessonOrder: 3, subjectId: "math" };

function lessons(slots: readonly WeeklySchedule[]) {
  return slots.map(({ lessonOrder, subjectId, weekParity }) => [lessonOrder, subjectId, weekParity ?? "all"]);
}

test("a slot holds one lesson and comes back with its first creation time", async () => {
  const first = await schedules.create({ ...third, startTime: "08:00" });
  await schedules.softDelete(first.id);
  const second = await schedules.create({ ...third, subjectId: "art", weekParity: null });
  expect(second).toMatchObject({ id: "ws_class_2_3_all", createdAt: first.createdAt, version: 3 });
  expect(await db.weeklySchedules.toArray()).toEqual([second]);
  expect(second).not.toHaveProperty("startTime");
  expect(second).not.toHaveProperty("weekParity");
  expect(await schedules.getByDay("class", 2)).toEqual([second]);
  expect(await schedules.getByDay("class", 3)).toEqual([]);
});

test("an update changes the lesson but never the slot", async () => {
  const { id } = await schedules.create(third);
  await expect(schedules.update({ id, lessonOrder: 4 })).rejects.toThrow("«lessonOrder»");
  expect(await schedules.update({ id, subjectId: "art", lessonOrder: 3 })).toMatchObject({
    subjectId: "art",
  });
});

test("the same timetable saved again changes nothing", async () => {
  const classroom = await seedClassroom();
  const stored = await seedTimetable(classroom);
  setReadOnlyMode(db.name, true);
  onTestFinished(() => setReadOnlyMode(db.name, false));
  expect(await schedules.replaceSchedule(classroom.id, stored)).toEqual(stored);
  expect(await db.weeklySchedules.where("_dirty").equals(1).count()).toBe(0);
});

test("a slot without a parity keeps the stored one, null makes it weekly", async () => {
  await schedules.create({ ...third, weekParity: "odd" });
  const kept = await schedules.replaceSchedule("class", [{ ...third, subjectId: "art" }]);
  expect(lessons(kept)).toEqual([[3, "art", "odd"]]);

  const weekly = await schedules.replaceSchedule("class", [{ ...third, weekParity: null }]);
  expect(lessons(weekly)).toEqual([[3, "math", "all"]]);
  expect(await schedules.getByClassroomId("class")).toEqual(weekly);
  expect(await db.weeklySchedules.count()).toBe(2);
});

test("of two lessons for one slot the later one stands, at the first one's place", async () => {
  const slots = [third, { ...third, lessonOrder: 4 }, { ...third, subjectId: "art" }];
  expect(lessons(await schedules.replaceSchedule("class", slots))).toEqual([
    [3, "art", "all"],
    [4, "math", "all"],
  ]);
  expect(await schedules.replaceSchedule("class", [])).toEqual([]);
  expect((await db.weeklySchedules.toArray()).filter(isLive)).toEqual([]);
});

test("two tabs that save a timetable at once leave one of the two whole", async () => {
  const day = (subjectId: string, lessonCount: number) =>
    Array.from({ length: lessonCount }, (_, index) => ({ ...third, lessonOrder: index + 1, subjectId }));
  await Promise.all([
    schedules.replaceSchedule("class", day("math", 5)),
    schedules.replaceSchedule("class", day("art", 3)),
  ]);
  const subjects = (await schedules.getByClassroomId("class")).map((slot) => slot.subjectId);
  expect(subjects).toEqual(["art", "art", "art"]);
});

test("a refused slot leaves the whole timetable as it was", async () => {
  const archived = await seedClassroom({ archivedAt: "2026-09-01T00:00:00.000Z" });
  await refreshArchiveLock(db);
  const slot = await schedules.create(third);
  const inputs = [
    { ...third, lessonOrder: 4 },
    { ...third, classroomId: archived.id },
  ];
  await expect(schedules.replaceSchedule("class", inputs)).rejects.toThrow(ArchivedClassroomError);
  expect(await db.weeklySchedules.toArray()).toEqual([slot]);
});
