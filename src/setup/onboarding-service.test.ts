import { expect, test, vi } from "vitest";
import { getActiveClassroomId } from "@/shell/classroom/active-classroom";
import type { OnboardingScheduleRow } from "@/shell/classroom/onboarding-store";
import { db } from "@/store/core/db";
import { repositories } from "@/store/repositories/repositories";
import { fixClock } from "@/testing/clock";
import { freshDatabase } from "@/testing/database";
import { seedClassroom, seedStudents, seedTimetable } from "@/testing/seed";
import { OnboardingService } from "./onboarding-service";
import { saveOnboardingThemeChoice } from "./wizard/theme-choice";

freshDatabase();

const teacher = { fullName: "سارا کریمی", sex: "female", sexConfirmed: true } as const;
const drafts = {
  classroom: { name: "مهربانی", grade: 3, academicYear: "۱۴۰۵-۱۴۰۶" },
  students: [{ firstName: "مریم", lastName: "نادری" }],
  schedule: [{ dayOfWeek: 1, lessonOrder: 1, subjectId: "math" }] as OnboardingScheduleRow[],
};
const service = new OnboardingService();

test("the first run stores everything and makes its classroom the active one", async () => {
  saveOnboardingThemeChoice("dark");
  await service.complete({ teacher, ...drafts });

  const id = (await getActiveClassroomId()) ?? "";
  expect(await repositories.classroom.getById(id)).toMatchObject({ name: "مهربانی", yearStart: 1405 });
  expect(await repositories.student.getByClassroomId(id)).toMatchObject([{ lastName: "نادری" }]);
  expect(await repositories.teacher.getCurrent()).toMatchObject(teacher);
  expect(await repositories.appSettings.getSettings()).toMatchObject({
    onboardingCompleted: true,
    theme: "dark",
  });
});

test("a save that fails on the way leaves nothing, so it can simply be tried again", async () => {
  const refuse = vi.spyOn(repositories.student, "createMany").mockRejectedValueOnce(new Error("full"));
  await expect(service.complete({ teacher, ...drafts })).rejects.toThrow("full");
  expect(
    await Promise.all([db.teachers, db.classrooms, db.weeklySchedules].map((table) => table.count())),
  ).toEqual([0, 0, 0]);
  refuse.mockRestore();
  await service.complete({ teacher, ...drafts });
  expect(await Promise.all([db.classrooms, db.students].map((table) => table.count()))).toEqual([1, 1]);
});

test("until the first run is finished a classroom is changed, and keeps nothing of its earlier grade", async () => {
  const old = await seedClassroom({
    grade: 10,
    branch: "math",
    mySubjectIds: ["physics"],
    rotationAnchor: "2026-09-19",
  });
  await seedTimetable(old);
  await seedStudents(old, 2);
  const settings = await repositories.appSettings.ensureSettings();
  await repositories.appSettings.update({ id: settings.id, onboardingCompleted: false });

  await service.complete({ teacher, ...drafts });
  const [classroom, ...others] = await repositories.classroom.getAll();
  expect(others).toEqual([]);
  expect(classroom).toMatchObject({ id: old.id, grade: 3 });
  for (const field of ["branch", "mySubjectIds", "rotationAnchor"])
    expect(classroom).not.toHaveProperty(field);
  expect(await repositories.weeklySchedule.getByClassroomId(old.id)).toHaveLength(1);
  expect(await repositories.student.getByClassroomId(old.id)).toHaveLength(3);
});

test("a classroom that came from the account stays what it is on all devices", async () => {
  const theirs = await seedClassroom({ name: "پنجم الف" });
  await db.classrooms.update(theirs.id, { _seq: 3 });
  await repositories.appSettings.patch({ onboardingCompleted: false });
  await service.complete({ teacher, ...drafts });
  expect(await repositories.classroom.getById(theirs.id)).toMatchObject({ name: "پنجم الف" });
  expect(await repositories.classroom.getAll()).toHaveLength(2);
});

test("after the first run the classroom in use is never overwritten", async () => {
  const used = await seedClassroom({ name: "پنجم الف" });
  await service.complete({ teacher, ...drafts });
  expect(await repositories.classroom.getById(used.id)).toMatchObject({ name: "پنجم الف" });
  expect(await repositories.classroom.getAll()).toHaveLength(2);
});

test("a classroom alternates exactly when a lesson belongs to one of two weeks", async () => {
  fixClock("2026-11-11T10:00:00+03:30");
  const alternating = await service.addClassroom({
    ...drafts,
    schedule: [
      { dayOfWeek: 1, lessonOrder: 1, subjectId: "math", weekParity: "odd" },
      { dayOfWeek: 1, lessonOrder: 2, subjectId: "art" },
    ],
  });
  expect(await repositories.classroom.getById(alternating)).toMatchObject({ rotationAnchor: "2026-11-07" });
  const rows = await repositories.weeklySchedule.getByClassroomId(alternating);
  expect(rows.find((row) => row.subjectId === "art")).not.toHaveProperty("weekParity");

  const plain = await service.addClassroom({
    ...drafts,
    classroom: { ...drafts.classroom, rotationParity: "odd" },
  });
  expect(await repositories.classroom.getById(plain)).not.toHaveProperty("rotationAnchor");
});

test("a class that begins to alternate in an even week of her other class goes by the same weeks", async () => {
  fixClock("2026-11-11T10:00:00+03:30");
  await seedClassroom({ rotationAnchor: "2026-09-19", archivedAt: "2026-09-22T08:00:00.000Z" });
  await seedClassroom({ rotationAnchor: "2026-10-31" });
  const id = await service.addClassroom({
    ...drafts,
    schedule: [{ dayOfWeek: 1, lessonOrder: 1, subjectId: "math", weekParity: "odd" }],
  });
  expect(await repositories.classroom.getById(id)).toMatchObject({ rotationAnchor: "2026-10-31" });
});
