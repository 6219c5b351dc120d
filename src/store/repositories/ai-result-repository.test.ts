import { expect, test } from "vitest";
import { db } from "@/store/core/db";
import { fixClock } from "@/testing/clock";
import { freshDatabase } from "@/testing/database";
import { repositories } from "./repositories";

freshDatabase();
const { aiResult } = repositories;

const summary = (monthKey: string, content = monthKey) =>
  aiResult.create({ classroomId: "c1", studentId: "s1", type: "monthly_summary", monthKey, content });
const report = (subjectId: string) =>
  aiResult.create({
    classroomId: "c1",
    studentId: "s1",
    type: "descriptive_report",
    subjectId,
    content: subjectId,
  });

test("one text stands for each month and each subject", async () => {
  fixClock("2026-11-09T08:00:00+03:30");
  const first = await summary("1405-08", "پیش‌نویس");
  fixClock("2026-11-10T08:00:00+03:30");
  await summary("1405-07");
  await report("math");
  const second = await summary("1405-08", "متن");
  expect(second).toMatchObject({ id: first.id, createdAt: first.createdAt, content: "متن", version: 2 });
  expect(second).not.toHaveProperty("subjectId");

  expect((await aiResult.getByStudent("s1", "monthly_summary")).map((row) => row.monthKey)).toEqual([
    "1405-07",
    "1405-08",
  ]);
  expect(await aiResult.getLatestByStudentAndMonth("s1", "1405-08")).toEqual(second);
  expect(await aiResult.getByStudentAndSubject("s1", "math")).toMatchObject({ content: "math" });
  expect(await aiResult.getByClassroomAndType("c1", "descriptive_report")).toHaveLength(1);
  expect(await aiResult.getCountByClassroom("c1")).toBe(3);

  await aiResult.delete(first.id);
  await aiResult.delete(first.id);
  await aiResult.delete("unknown");
  expect(await aiResult.getLatestByStudentAndMonth("s1", "1405-08")).toBeNull();
  expect(await aiResult.getCountByClassroom("c1")).toBe(2);
  expect(await db.aiResults.get(first.id)).toMatchObject({
    version: 3,
    deletedAt: "2026-11-10T04:30:00.000Z",
  });
  expect(await summary("1405-08", "دوباره")).toMatchObject({ deletedAt: null, createdAt: first.createdAt });
});
