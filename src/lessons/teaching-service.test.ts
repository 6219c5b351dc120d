import { expect, test, vi } from "vitest";
import { db } from "@/store/core/db";
import type { Classroom } from "@/store/core/records";
import { refreshArchiveLock, setReadOnlyMode } from "@/store/core/write-guards";
import { repositories } from "@/store/repositories/repositories";
import { fixClock } from "@/testing/clock";
import { freshDatabase } from "@/testing/database";
import { seedClassroom } from "@/testing/seed";
import { seedTopics } from "@/testing/seed-topics";
import { teachingService } from "./teaching-service";

freshDatabase();

const ABAN = "2026-11-07T08:00:00+03:30";
const GRADE = 5;
const MATH = "subj_g5_2";
const SCIENCE = "subj_g5_3";

const record = ({ id }: Classroom, lessonContentIds: string[], date?: string) =>
  teachingService.recordLesson({ classroomId: id, subjectId: MATH, lessonContentIds, date });
const progressOf = ({ id }: Classroom) => teachingService.getSubjectProgress(id, MATH);
const taughtIn = async ({ id }: Classroom) =>
  (await repositories.lessonRecord.getTaught(id)).map((row) => row.lessonContentIds);

test.each([
  ["in Mehr", "2026-10-10", 0, "onTrack"],
  ["in Aban", "2026-11-07", 2, "behind"],
  ["in Ordibehesht", "2027-04-25", 3, "behind"],
  ["in Khordad", "2027-05-25", 4, "behind"],
])("%s the plan asks for the months that are over", async (_, day, targetTopics, status) => {
  fixClock(`${day}T08:00:00+03:30`);
  const classroom = await seedClassroom({ grade: GRADE });
  await seedTopics(GRADE, MATH, [
    "الف",
    { topic: "ب", section: undefined },
    { topic: "پ", section: 7 },
    { topic: "ت", section: 8 },
    { topic: "ث", section: 1 },
  ]);
  await teachingService.skipTopic(classroom.id, MATH, "ث", undefined, "dropped");
  await record(classroom, ["الف"]);
  expect(await progressOf(classroom)).toMatchObject({ completedTopics: 1, targetTopics, status });
});

test("what was dropped after it had been taught still counts as taught", async () => {
  fixClock(ABAN);
  const classroom = await seedClassroom({ grade: GRADE });
  await seedTopics(GRADE, MATH, ["الف"]);
  await record(classroom, ["الف"], "2026-11-01");
  await teachingService.skipTopic(classroom.id, MATH, "الف", undefined, "dropped");
  await teachingService.recomputeProgress(classroom.id, MATH);
  expect(await progressOf(classroom)).toMatchObject({
    completedTopics: 1,
    targetTopics: 0,
    status: "ahead",
    lastTeachingDate: "2026-11-01",
  });
});

test("a class without topics keeps its lessons and has no progress", async () => {
  const classroom = await seedClassroom({ grade: 8 });
  await record(classroom, []);
  await teachingService.recomputeProgress(classroom.id, MATH);
  expect(await taughtIn(classroom)).toEqual([[]]);
  expect(await progressOf(classroom)).toBeNull();
});

test("a lesson that is stored counts as recorded, even if progress can't be written", async () => {
  const classroom = await seedClassroom({ grade: GRADE });
  await seedTopics(GRADE, MATH, ["الف"]);
  const create = vi.spyOn(repositories.teachingProgress, "create").mockRejectedValueOnce(new Error("full"));
  await expect(record(classroom, ["الف"])).resolves.toMatchObject({ completed: true });
  expect(create).toHaveBeenCalledOnce();
  await record(classroom, []);
  expect(await progressOf(classroom)).toMatchObject({ completedTopics: 1 });
});

test("counts that meet leave one row with the latest number", async () => {
  const classroom = await seedClassroom({ grade: GRADE });
  await seedTopics(GRADE, MATH, ["الف", "ب", "پ"]);
  await Promise.all([
    record(classroom, ["الف"]),
    teachingService.recomputeProgress(classroom.id, MATH),
    record(classroom, ["ب"]),
    teachingService.recomputeProgress(classroom.id, MATH),
    record(classroom, ["پ"]),
  ]);
  expect(await db.teachingProgress.toArray()).toMatchObject([{ completedTopics: 3 }]);
});

test("the latest lesson of today is taken back, never one of an earlier day", async () => {
  fixClock(ABAN);
  const classroom = await seedClassroom({ grade: GRADE });
  await seedTopics(GRADE, MATH, ["الف", "ب", "پ"]);
  await record(classroom, ["الف"], "2026-11-01");
  await record(classroom, ["ب"]);
  fixClock("2026-11-07T09:00:00+03:30");
  await record(classroom, ["پ"]);
  for (const left of [[["الف"], ["ب"]], [["الف"]], [["الف"]]]) {
    await teachingService.undoLastRecord(classroom.id, MATH);
    expect((await taughtIn(classroom)).sort()).toEqual(left);
  }
  expect(await progressOf(classroom)).toMatchObject({ completedTopics: 1 });
});

test("a topic has one decision, the last", async () => {
  const classroom = await seedClassroom({ grade: GRADE });
  await seedTopics(GRADE, MATH, ["الف"]);
  await teachingService.skipTopic(classroom.id, MATH, "الف", "وقت نشد");
  await teachingService.skipTopic(classroom.id, MATH, "الف", undefined, "dropped");
  const [skipped, ...others] = await repositories.skippedTopic.getByClassroom(classroom.id);
  expect(others).toEqual([]);
  expect(skipped).toMatchObject({ kind: "dropped" });
  expect(skipped).not.toHaveProperty("reason");
});

test("a topic taught elsewhere is recorded, and taking it back leaves nothing of that", async () => {
  const classroom = await seedClassroom({ grade: GRADE });
  await seedTopics(GRADE, MATH, ["الف", "ب"]);
  await teachingService.skipTopic(classroom.id, MATH, "الف", undefined, "taught_already");
  await record(classroom, ["ب", "الف"]);
  expect(await repositories.lessonRecord.getTaught(classroom.id)).toContainEqual(
    expect.objectContaining({
      lessonContentIds: ["الف"],
      notes: "قبلاً تدریس شده — از حالت رد کردن ثبت شد",
    }),
  );
  await teachingService.untaughtTopic(classroom.id, MATH, "الف");
  expect(await taughtIn(classroom)).toEqual([["ب"]]);
  expect(await repositories.skippedTopic.getByClassroom(classroom.id)).toEqual([]);
  expect(await progressOf(classroom)).toMatchObject({ completedTopics: 1 });
});

test("a topic marked as taught before comes next again once its record is taken back", async () => {
  const classroom = await seedClassroom({ grade: GRADE });
  await seedTopics(GRADE, MATH, ["الف", "ب", "پ"]);
  await teachingService.recordAhead(classroom.id, MATH, "ب", [
    { lessonContentId: "الف", kind: "taught_already" },
  ]);
  const records = await repositories.lessonRecord.getTaught(classroom.id);
  const marked = records.find(({ lessonContentIds }) => lessonContentIds.includes("الف"));
  await teachingService.deleteRecordById(marked?.id ?? "");
  expect(await teachingService.getContentForLesson(classroom.id, MATH, GRADE)).toMatchObject({ id: "الف" });
});

test("teaching ahead decides about the topics before, then records", async () => {
  const classroom = await seedClassroom({ grade: GRADE });
  await seedTopics(GRADE, MATH, ["الف", "ب", "پ", { topic: "ت", chapterNumber: 2 }]);
  await teachingService.recordAhead(classroom.id, MATH, "پ", [
    { lessonContentId: "الف", kind: "taught_already" },
    { lessonContentId: "ب", kind: "deferred" },
  ]);
  const statuses = async () =>
    (await teachingService.getChapterTopics(classroom.id, MATH, GRADE, 1)).map(({ status }) => status);
  expect(await statuses()).toEqual(["taught", "deferred", "taught"]);
  await teachingService.unskipTopic(classroom.id, "ب");
  expect(await teachingService.skipRemainingChapter(classroom.id, MATH, GRADE, 1)).toBe(1);
  expect(await statuses()).toEqual(["taught", "skipped", "taught"]);
  expect(await teachingService.getContentForLesson(classroom.id, MATH, GRADE)).toMatchObject({ id: "ت" });
  expect(await teachingService.getAvailableChapters(GRADE, MATH)).toEqual([1, 2]);
});

test("the daily check counts each subject once a day, also of an archived class and for a withdrawn account", async () => {
  fixClock("2026-10-10T08:00:00+03:30");
  const archived = await seedClassroom({ grade: GRADE });
  const classroom = await seedClassroom({ grade: GRADE });
  await seedTopics(GRADE, MATH, ["الف", "ب"]);
  await record(archived, ["الف"]);
  await record(classroom, ["الف"]);
  await repositories.classroom.archive(archived.id, "2026-10-10T05:00:00.000Z");
  await refreshArchiveLock(db);
  setReadOnlyMode(db.name, true);

  fixClock(ABAN);
  expect(await teachingService.runDailyProgressCheck()).toBe(2);
  expect(await progressOf(archived)).toMatchObject({ status: "behind", lastTeachingDate: "2026-10-10" });
  expect(await progressOf(classroom)).toMatchObject({ status: "behind" });
  expect(await teachingService.runDailyProgressCheck()).toBe(0);
});

test("one subject that can't be counted doesn't keep the others waiting", async () => {
  const classroom = await seedClassroom({ grade: GRADE });
  await seedTopics(GRADE, MATH, ["الف"]);
  await seedTopics(GRADE, SCIENCE, ["آب"]);
  await record(classroom, ["الف"]);
  await teachingService.recordLesson({ classroomId: classroom.id, subjectId: SCIENCE, lessonContentIds: [] });
  await db.teachingProgress.clear();
  vi.spyOn(repositories.teachingProgress, "create").mockRejectedValueOnce(new Error("full"));
  expect(await teachingService.runDailyProgressCheck()).toBe(1);
});
