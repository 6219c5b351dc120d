import { expect, test } from "vitest";
import { db } from "@/store/core/db";
import { setReadOnlyMode } from "@/store/core/write-guards";
import { freshDatabase } from "@/testing/database";
import { seedAttendance, seedClassroom, seedStudents } from "@/testing/seed";
import { attendanceService } from "./attendance-service";
import { behaviorService } from "./behavior-service";

freshDatabase();

test("a point carries its reason, or the fixed text of its kind", async () => {
  expect(await behaviorService.addPoint("s", "positive", "  کمک ")).toMatchObject({
    title: "امتیاز مثبت",
    content: "کمک",
  });
  const note = await behaviorService.addNegativePoint("s", " ");
  expect(note).toMatchObject({ type: "negative", content: "امتیاز منفی ثبت شد" });
  await behaviorService.updateNote(note.id, "تأخیر");
  expect(await behaviorService.updateNote(note.id, " ")).toMatchObject({ content: "امتیاز منفی ثبت شد" });
});

test("only a general note can be tagged for the principal", async () => {
  const note = await behaviorService.addNote("s", "متن", " ");
  expect(note).toMatchObject({ title: "یادداشت", type: "general" });
  expect(note).not.toHaveProperty("forPrincipal");
  expect(await behaviorService.setForPrincipal(note.id, true)).toMatchObject({ forPrincipal: true });
  expect(await behaviorService.setForPrincipal(note.id, false)).toMatchObject({ forPrincipal: false });
  const point = await behaviorService.addPositivePoint("s");
  await expect(behaviorService.setForPrincipal(point.id, true)).rejects.toThrow();
});

test("a point for everybody present passes over the absent and the inactive", async () => {
  const classroom = await seedClassroom();
  const students = await seedStudents(classroom, 3);
  await seedStudents(classroom, 1, { isActive: false });
  const today = attendanceService.getTodayDate();
  expect(await behaviorService.bulkTargets(classroom.id)).toHaveLength(3);
  await seedAttendance(students, [today], [students[0]?.id ?? ""]);
  const targets = await behaviorService.bulkTargets(classroom.id);
  expect(targets.map(({ id }) => id).sort()).toEqual(
    students
      .slice(1)
      .map(({ id }) => id)
      .sort(),
  );
});

test("points are taken back together, and a refusal is told by the count", async () => {
  const ids = (await behaviorService.addPointsBulk(["a", "b"], "positive")).map(({ id }) => id);
  setReadOnlyMode(db.name, true);
  expect(await behaviorService.undoPoints(ids)).toBe(0);
  setReadOnlyMode(db.name, false);
  expect(await behaviorService.undoPoints(ids)).toBe(2);
  expect(await behaviorService.getTimeline("a")).toEqual([]);
});
