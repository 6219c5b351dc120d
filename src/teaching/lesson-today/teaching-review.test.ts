import { expect, test } from "vitest";
import { teachingService } from "@/lessons/teaching-service";
import { db } from "@/store/core/db";
import { setReadOnlyMode } from "@/store/core/write-guards";
import { repositories } from "@/store/repositories/repositories";
import { fixClock } from "@/testing/clock";
import { freshDatabase } from "@/testing/database";
import { seedTopics } from "@/testing/seed-topics";
import { readTeachingReview } from "./teaching-review";

freshDatabase();

const TODAY = "2026-11-09";
const MATH = "subj_g5_2";

/** Records a lesson for each list of topics, an hour apart, and gives homework to each of the other topics. */
async function teach(sessions: readonly (readonly string[])[], homeworkFor: readonly (string | undefined)[]) {
  await seedTopics(5, MATH, ["الف", "ب"]);
  for (const [hour, lessonContentIds] of sessions.entries()) {
    fixClock(`${TODAY}T0${hour + 8}:05:00+03:30`);
    await teachingService.recordLesson({ classroomId: "c", subjectId: MATH, lessonContentIds });
  }
  for (const lessonContentId of homeworkFor) {
    const title = lessonContentId ?? "آزاد";
    const homework = { classroomId: "c", subjectId: MATH, title, dateAssigned: TODAY, lessonContentId };
    await repositories.homework.create(homework);
  }
  return readTeachingReview("c", TODAY);
}

async function titlesOf(ids: readonly string[] = []) {
  return (await db.homework.bulkGet([...ids])).map((row) => row?.title).sort();
}

test.each([
  ["the only session", [["الف"]], ["الف", undefined], [["آزاد", "الف"]], [["آزاد", "الف"]]],
  ["two sessions", [["الف"], ["ب"]], ["ب", undefined], [["آزاد"], ["آزاد", "ب"]], [[], ["ب"]]],
  ["a topic taught twice", [["الف"], ["الف"]], ["الف"], [["الف"], ["الف"]], [[], []]],
  ["teaching without topics", [[], []], ["الف", undefined], [["آزاد"], []], [[], []]],
] as const)("the homework of %s", async (_, sessions, given, counted, removed) => {
  const [entry] = await teach(sessions, given);
  const read = (key: "homeworkIds" | "ownHomeworkIds") =>
    Promise.all((entry?.sessions ?? []).map((session) => titlesOf(session[key])));
  expect(await read("homeworkIds")).toEqual(counted);
  expect(await read("ownHomeworkIds")).toEqual(removed);
});

test("sessions come by the clock, and each subject tells its latest", async () => {
  expect(await teach([["ب", "gone"], ["الف"]], [])).toMatchObject([
    {
      subjectName: "درس",
      recordedAt: "۰۹:۰۵",
      sessions: [
        { topics: ["ب"], recordedAt: "۰۸:۰۵" },
        { topics: ["الف"], recordedAt: "۰۹:۰۵" },
      ],
    },
  ]);
});

test("a record that can't be taken back keeps its homework", async () => {
  const [entry] = await teach([["الف"]], ["الف"]);
  const session = entry?.sessions[0];
  setReadOnlyMode(db.name, true);
  const takeBack = () => teachingService.deleteRecordById(session?.recordId ?? "", session?.ownHomeworkIds);
  await expect(takeBack()).rejects.toThrow("فقط‌خواندنی");
  setReadOnlyMode(db.name, false);
  expect(await repositories.homework.getByAssignedDate("c", TODAY)).toHaveLength(1);
  await takeBack();
  expect(await repositories.homework.getByAssignedDate("c", TODAY)).toEqual([]);
  expect(await readTeachingReview("c", TODAY)).toEqual([]);
});
