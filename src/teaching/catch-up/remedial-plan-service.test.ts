import { expect, test } from "vitest";
import { teachingService } from "@/lessons/teaching-service";
import { db } from "@/store/core/db";
import type { Classroom, TeachingProgress } from "@/store/core/records";
import { repositories } from "@/store/repositories/repositories";
import { fixClock } from "@/testing/clock";
import { freshDatabase } from "@/testing/database";
import { seedClassroom, seedLessons, seedSubjects } from "@/testing/seed";
import { seedTopics } from "@/testing/seed-topics";
import { remedialPlanService } from "./remedial-plan-service";

freshDatabase();

const MATH = "subj_g5_2";
const { getSubjectStatuses, getPendingTopicsByChapter } = remedialPlanService;

/** Two periods a week, one of them only every other week, and six topics. */
async function seedBehind(status: TeachingProgress["status"] = "behind"): Promise<Classroom> {
  const classroom = await seedClassroom({ grade: 5 });
  await seedSubjects(5);
  await seedLessons(classroom, [
    { dayOfWeek: 1, lessonOrder: 1, subjectId: MATH },
    { dayOfWeek: 2, lessonOrder: 1, subjectId: MATH, weekParity: "odd" },
  ]);
  await seedTopics(5, MATH, ["تدریس‌شده", "کنار گذاشته", "از پیش", "عقب‌افتاده", "پنج", "شش"]);
  const lesson = { classroomId: classroom.id, subjectId: MATH };
  await teachingService.recordLesson({ ...lesson, lessonContentIds: ["تدریس‌شده"] });
  await teachingService.skipTopic(classroom.id, MATH, "کنار گذاشته", undefined, "dropped");
  await teachingService.skipTopic(classroom.id, MATH, "از پیش", undefined, "taught_already");
  await teachingService.skipTopic(classroom.id, MATH, "عقب‌افتاده");
  await db.teachingProgress.clear();
  await repositories.teachingProgress.create({
    ...lesson,
    completedTopics: 1,
    targetTopics: 4,
    status,
    lastTeachingDate: "2026-10-01",
  });
  return classroom;
}

test.each([
  ["Mehr", "2026-10-01", 48, false],
  ["Ordibehesht", "2027-05-01", 6, false],
  ["Tir", "2027-07-01", 0, true],
])(
  "in %s the open topics stand against the lessons that are left",
  async (_, day, remainingSessions, needsCompression) => {
    fixClock(`${day}T08:00:00+03:30`);
    const classroom = await seedBehind();
    expect(await getSubjectStatuses(classroom.id)).toEqual([
      expect.objectContaining({
        subjectId: MATH,
        completedTopics: 1,
        targetTopics: 4,
        backlog: 3,
        pendingCount: 3,
        remainingSessions,
        needsCompression,
      }),
    ]);
  },
);

test("a subject that keeps up isn't listed", async () => {
  expect(await getSubjectStatuses((await seedBehind("onTrack")).id)).toEqual([]);
});

test("the next eight topics are offered, in the chapters that have two of them", async () => {
  const classroom = await seedClassroom({ grade: 5 });
  const chapters = [3, 4, 4, 4, 4, 5, 5, 5, 6, 6];
  await seedTopics(
    5,
    MATH,
    chapters.map((chapterNumber, place) => ({ topic: `مبحث ${place}`, chapterNumber })),
  );
  const window = await getPendingTopicsByChapter(classroom.id, MATH, 5);
  expect(window.map(({ chapterNumber, topics }) => [chapterNumber, topics.length])).toEqual([
    [4, 4],
    [5, 3],
  ]);
});
