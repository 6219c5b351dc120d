import { expect, test, vi } from "vitest";
import { db } from "@/store/core/db";
import { repositories } from "@/store/repositories/repositories";
import { fixClock } from "@/testing/clock";
import { freshDatabase } from "@/testing/database";
import { seedSubjects } from "@/testing/seed";
import { type HomeworkBatchRow, homeworkService } from "./homework-service";

freshDatabase();

const MATH = "subj_g5_2";

const offered = (title: string, selected = true): HomeworkBatchRow => ({
  selected,
  title,
  level: "creative",
  assignedStudentIds: [],
  lessonContentId: "topic",
});

test("the nearest due date comes first, then what has none, each time the newest first", async () => {
  await seedSubjects(5);
  const give = async (moment: string, title: string, dueDate?: string, subjectId = MATH) => {
    fixClock(`${moment}+03:30`);
    await homeworkService.createHomework("c", { subjectId, title, dueDate });
  };
  await give("2026-11-07T08:00:00", "بی‌مهلت، کهنه");
  await give("2026-11-07T09:00:00", "دوشنبه", "2026-11-09");
  await give("2026-11-08T08:00:00", "دوشنبه، تازه‌تر", "2026-11-09");
  await give("2026-11-08T09:00:00", "یکشنبه", "2026-11-08", "gone");
  await give("2026-11-08T10:00:00", "بی‌مهلت", undefined);

  const list = await homeworkService.getHomeworkWithSubjects("c");
  expect(list.map((row) => row.title)).toEqual([
    "یکشنبه",
    "دوشنبه، تازه‌تر",
    "دوشنبه",
    "بی‌مهلت",
    "بی‌مهلت، کهنه",
  ]);
  expect(list.slice(0, 2)).toMatchObject([
    { subjectName: "درس نامشخص", subjectColor: "#6366F1" },
    { subjectName: "ریاضی" },
  ]);
});

test("a level that only a newer version on another device knows is none", async () => {
  const { id } = await homeworkService.createHomework("c", { subjectId: MATH, title: "صفحه ۱۲" });
  await db.table("homework").update(id, { difficultyLevel: "play" });
  expect(await homeworkService.getHomeworkWithSubjects("c")).toMatchObject([{ difficultyLevel: undefined }]);
});

test("several homework are stored together or not at all", async () => {
  const store = () =>
    homeworkService.createMultipleHomework("c", MATH, undefined, [
      offered("یک"),
      offered("دو", false),
      offered("سه"),
    ]);
  const create = repositories.homework.create.bind(repositories.homework);
  const full = vi.spyOn(repositories.homework, "create");
  full.mockImplementation((input) =>
    input.title === "سه" ? Promise.reject(new Error("The disk is full.")) : create(input),
  );
  await expect(store()).rejects.toThrow();
  expect(await db.homework.count()).toBe(0);
  full.mockRestore();

  const stored = await store();
  expect(stored.map((row) => row.title)).toEqual(["یک", "سه"]);
  expect(stored[0]).toMatchObject({
    difficultyLevel: "creative",
    generatedByAI: false,
    lessonContentId: "topic",
  });
  expect(
    await homeworkService.createMultipleHomework("c", MATH, undefined, [offered("چهار", false)]),
  ).toEqual([]);
});

test("what an edit leaves empty is gone from the homework", async () => {
  const { id } = await homeworkService.createHomework("c", {
    subjectId: MATH,
    title: "صفحه ۱۲",
    description: "با مداد",
    dueDate: "2026-11-09",
    difficultyLevel: "group",
  });
  await homeworkService.updateHomework(id, { title: "صفحه ۱۳" });
  const row = await repositories.homework.getById(id);
  expect(row).toMatchObject({ title: "صفحه ۱۳", dateAssigned: expect.any(String) });
  for (const field of ["description", "dueDate", "difficultyLevel"]) expect(row).not.toHaveProperty(field);
});

test("an edit that stood open keeps the date that another device has set meanwhile", async () => {
  const opened = await homeworkService.createHomework("c", {
    subjectId: MATH,
    title: "صفحه ۱۲",
    dueDate: "2026-11-09",
  });
  await homeworkService.updateHomework(opened.id, { title: "صفحه ۱۲", dueDate: "2026-11-11" });
  await homeworkService.updateHomework(opened.id, { title: "صفحه ۱۳", dueDate: "2026-11-09" }, opened);
  expect(await repositories.homework.getById(opened.id)).toMatchObject({
    title: "صفحه ۱۳",
    dueDate: "2026-11-11",
  });
});
