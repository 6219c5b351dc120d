import { expect, test } from "vitest";
import { db } from "@/store/core/db";
import { createBaseEntity } from "@/store/core/ids";
import { freshDatabase } from "@/testing/database";
import { getLastAssessedMap } from "./last-assessment";

freshDatabase();

test("a student's latest assessment is the later of questions and exams, by the exam's own day", async () => {
  const exam = {
    ...createBaseEntity(),
    classroomId: "c",
    title: "",
    type: "written",
    gradingScale: "descriptive4",
  };
  await db.exams.bulkAdd([
    { ...exam, id: "old", subjectId: "math", date: "2026-10-10" },
    { ...exam, id: "new", subjectId: "art", date: "2026-11-10" },
    { ...exam, id: "gone", subjectId: "art", date: "2026-12-10", deletedAt: "2026-12-11" },
  ] as never);
  const result = (examId: string, studentId: string) => ({ ...createBaseEntity(), examId, studentId });
  await db.examResults.bulkAdd([result("old", "a"), result("new", "a"), result("gone", "a")] as never);
  await db.classroomQuestions.add({
    ...createBaseEntity(),
    classroomId: "c",
    studentId: "b",
    subjectId: "math",
    date: "2026-10-20",
  } as never);

  expect(Object.fromEntries(await getLastAssessedMap("c"))).toEqual({ a: "2026-11-10", b: "2026-10-20" });
  expect(Object.fromEntries(await getLastAssessedMap("c", "math"))).toEqual({
    a: "2026-10-10",
    b: "2026-10-20",
  });
  expect((await getLastAssessedMap("other")).size).toBe(0);
});
