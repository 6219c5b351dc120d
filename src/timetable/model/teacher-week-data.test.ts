import { expect, test, vi } from "vitest";
import { repositories } from "@/store/repositories/repositories";
import { freshDatabase } from "@/testing/database";
import { seedClassroom, seedTimetable } from "@/testing/seed";
import { applySlotEdit, loadTeacherWeekData } from "./teacher-week-data";

freshDatabase();
const { weeklySchedule } = repositories;
const firstLesson = { dayOfWeek: 1, lessonOrder: 1, subjectId: "subj_g5_7" } as const;

test("the week holds the lessons and subjects of every current classroom", async () => {
  const mine = await seedClassroom({ mySubjectIds: ["subj_g5_2"] });
  const other = await seedClassroom({ grade: 4 });
  await seedClassroom({ archivedAt: "2026-06-01" });
  await seedTimetable(mine);
  await seedTimetable(other);

  const data = await loadTeacherWeekData();
  expect(data.rows).toHaveLength(50);
  expect(data.week).toMatchObject({ sessionCount: 50, conflictCount: 25 });
  expect(data.classrooms.map(({ id }) => id).sort()).toEqual([mine.id, other.id].sort());
  expect(data.subjectsByClass[mine.id]).toEqual([{ id: "subj_g5_2", name: "ریاضی" }]);
  expect(data.subjectsByClass[other.id]).toHaveLength(8);
});

test("an edit splits a weekly lesson into the two weeks", async () => {
  const classroom = await seedClassroom();
  await seedTimetable(classroom);
  const plan = await applySlotEdit(classroom.id, { ...firstLesson, kind: "set", weeks: "odd" });
  expect(plan.put).toHaveLength(2);
  const stored = (await weeklySchedule.getByDay(classroom.id, 1)).filter((row) => row.lessonOrder === 1);
  expect(stored.map(({ subjectId, weekParity }) => [subjectId, weekParity])).toEqual([
    ["subj_g5_1", "even"],
    ["subj_g5_7", "odd"],
  ]);
});

test("an edit that fails half-way leaves the lesson as it was", async () => {
  const classroom = await seedClassroom();
  const before = await seedTimetable(classroom);
  const remove = vi.spyOn(weeklySchedule, "delete").mockRejectedValue(new Error("the disk is full"));
  const edit = applySlotEdit(classroom.id, { ...firstLesson, kind: "set", weeks: "odd" });
  await expect(edit).rejects.toThrow("the disk is full");
  remove.mockRestore();
  expect(await weeklySchedule.getByClassroomId(classroom.id)).toEqual(before);
});
