import { expect, test } from "vitest";
import { db } from "@/store/core/db";
import { isLive } from "@/store/core/ids";
import type { ClassroomQuestion, ExamResult } from "@/store/core/records";
import { ArchivedClassroomError, refreshArchiveLock } from "@/store/core/write-guards";
import { freshDatabase } from "@/testing/database";
import { seedClassroom, seedStudents } from "@/testing/seed";
import { DexieClassroomQuestionRepository } from "./classroom-question-repository";
import { DexieExamResultRepository } from "./exam-result-repository";

freshDatabase();
const questions = new DexieClassroomQuestionRepository();
const results = new DexieExamResultRepository();

const question = {
  classroomId: "class",
  studentId: "student",
  subjectId: "math",
  date: "2026-10-03",
  performanceLevel: "veryGood" as const,
};
const result = { examId: "exam", studentId: "student", level: "good" as const };

test("a question's score has to fit its level, also after an update", async () => {
  await expect(questions.create({ ...question, performanceLevel: "good", score: 18 })).rejects.toThrow("18");
  const { id } = await questions.create({ ...question, score: 18 });
  await expect(questions.update({ id, performanceLevel: "good" })).rejects.toThrow("good");
  await questions.update({ id, performanceLevel: "good", score: undefined });
  expect(await db.classroomQuestions.get(id)).not.toHaveProperty("score");
  await expect(questions.update({ id: "missing" })).rejects.toThrow("ClassroomQuestion not found");
});

test("a stored score that is none, as an old file may hold it, gives way to a new level", async () => {
  const { id } = await questions.create(question);
  await db.classroomQuestions.update(id, { score: 17.3 });
  await questions.update({ id, performanceLevel: "good" });
  expect(await db.classroomQuestions.get(id)).not.toHaveProperty("score");
});

test("one wrong score stops the whole list", async () => {
  const other = { ...result, studentId: "other" };
  await expect(results.bulkSave([result, { ...other, score: 20.1 }])).rejects.toThrow("20.1");
  await expect(questions.bulkSave([question, { ...question, score: 3 }])).rejects.toThrow("3");
  expect(await db.examResults.count()).toBe(0);
  expect(await db.classroomQuestions.count()).toBe(0);
});

test("a class's questions come in the order of their ids, without the neighbours'", async () => {
  const base = { createdAt: "", updatedAt: "", deletedAt: null, version: 1 };
  const row = (id: string, fields: Partial<ClassroomQuestion>) => ({ ...base, ...question, id, ...fields });
  await db.classroomQuestions.bulkAdd([
    row("c", { subjectId: "art", date: "2026-10-05" }),
    row("a", { subjectId: "science" }),
    row("b", { date: "2026-10-01" }),
    row("d", { deletedAt: "2026-10-06" }),
    row("e", { classroomId: "class2" }),
    row("f", { classroomId: "clas" }),
  ]);
  const ids = async (list: Promise<ClassroomQuestion[]>) => (await list).map(({ id }) => id).join("");
  expect(await ids(questions.getByClassroomId("class"))).toBe("abc");
  expect(await ids(questions.getByStudent("student"))).toBe("baefc");
  expect(await ids(questions.getByDateAndSubject("class", "math", "2026-10-01"))).toBe("b");
});

test("a result saved again goes into the stored row", async () => {
  const first = await results.create({ ...result, score: 15, note: "تلاش خوب" });
  const second = await results.create({ ...result, level: "veryGood" });
  expect(second).toMatchObject({ id: first.id, createdAt: first.createdAt, level: "veryGood", version: 2 });
  expect(second).not.toHaveProperty("score");
  expect(await db.examResults.toArray()).toEqual([second]);

  await results.softDelete(first.id);
  expect((await results.create(result)).id).not.toBe(first.id);
});

test("two tabs that save one exam leave one row for each student", async () => {
  const sheet = (level: ExamResult["level"], studentIds: string[]) =>
    results.bulkSave(studentIds.map((studentId) => ({ examId: "exam", studentId, level })));
  const [, second] = await Promise.all([
    sheet("good", ["1", "2", "3"]),
    sheet("acceptable", ["4", "3", "2", "2"]),
    results.create({ ...result, studentId: "5" }),
  ]);
  expect(second.map((row) => row.studentId)).toEqual(["4", "3", "2", "2"]);
  const rows = (await db.examResults.toArray()).filter(isLive).map((row) => `${row.studentId} ${row.level}`);
  expect(rows.sort()).toEqual(["1 good", "2 acceptable", "3 acceptable", "4 acceptable", "5 good"]);
});

test("the results of many exams are read together", async () => {
  for (const examId of ["b", "a", "c"]) await results.create({ ...result, examId });
  const found = await results.getByExams(["c", "a", "missing", "a"]);
  expect(found.map((row) => row.examId)).toEqual(["a", "c"]);
  expect(await results.getByExams([])).toEqual([]);
  expect(await results.getByStudent("student")).toHaveLength(3);
});

test("the results of an archived class stay as they are", async () => {
  const archived = await seedClassroom({ archivedAt: "2026-09-01T00:00:00.000Z" });
  const [old] = await seedStudents(archived, 1);
  await refreshArchiveLock(db);
  const list = [result, { ...result, studentId: old?.id ?? "" }];
  await expect(results.bulkSave(list)).rejects.toThrow(ArchivedClassroomError);
  expect(await db.examResults.count()).toBe(0);
});
