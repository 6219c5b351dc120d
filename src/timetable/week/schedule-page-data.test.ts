import { expect, test } from "vitest";
import { db } from "@/store/core/db";
import { createBaseEntity } from "@/store/core/ids";
import type { TeachingProgress } from "@/store/core/records";
import { repositories } from "@/store/repositories/repositories";
import { freshDatabase } from "@/testing/database";
import { seedClassroom, seedSubjects } from "@/testing/seed";
import { schedulePageService } from "./schedule-page-data";

freshDatabase();

test("the week is laid out by day and lesson, and what lags behind comes first", async () => {
  const classroom = await seedClassroom({ rotationAnchor: "2026-09-19" });
  await seedSubjects(5);
  const lessons = [
    [3, 2, "subj_g5_1", "even"],
    [3, 1, "subj_g5_2", null],
    [1, 1, "subj_g5_3", null],
    [1, 2, "gone", null],
    [6, 1, "subj_g5_4", null],
  ] as const;
  for (const [dayOfWeek, lessonOrder, subjectId, weekParity] of lessons) {
    const slot = { classroomId: classroom.id, dayOfWeek, lessonOrder, subjectId, weekParity };
    await repositories.weeklySchedule.create(slot);
  }
  const progressOf = (subjectId: string, status: TeachingProgress["status"]): TeachingProgress => ({
    ...createBaseEntity(),
    classroomId: classroom.id,
    subjectId,
    completedTopics: 3,
    targetTopics: 4,
    status,
    lastTeachingDate: "2026-11-08",
  });
  await db.teachingProgress.bulkAdd([
    progressOf("subj_g5_1", "ahead"),
    progressOf("subj_g5_2", "onTrack"),
    progressOf("subj_g5_3", "behind"),
    progressOf("subj_g5_8", "behind"),
  ]);

  const page = await schedulePageService.getSchedulePageData(classroom.id);
  expect(page.rotationAnchor).toBe("2026-09-19");
  expect(page.weeklySchedule.map((day) => day.lessons.map((lesson) => lesson.subjectName))).toEqual([
    ["علوم", "درس نامشخص"],
    [],
    ["ریاضی", "فارسی"],
    [],
    [],
  ]);
  const [math, persian] = page.weeklySchedule[2]?.lessons ?? [];
  expect(math).not.toHaveProperty("weekParity");
  expect(persian).toHaveProperty("weekParity", "even");
  const [first, second, third, ...untaught] = page.teachingStatus;
  expect([first, second, third].map((subject) => subject?.subjectName)).toEqual(["علوم", "ریاضی", "فارسی"]);
  expect(first).toMatchObject({ status: "behind", completedTopics: 3, lastTeachingDate: "2026-11-08" });
  expect(untaught.map((subject) => subject.subjectName).sort()).toEqual(["درس نامشخص", "قرآن"]);
  expect(untaught[0]).toMatchObject({ completedTopics: null, targetTopics: null, lastTeachingDate: null });
  expect(untaught[0]).not.toHaveProperty("status");
});
