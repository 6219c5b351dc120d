import { expect, test } from "vitest";
import { repositories } from "@/store/repositories/repositories";
import { fixClock } from "@/testing/clock";
import { freshDatabase } from "@/testing/database";
import { seedAttendance, seedClassroom, seedStudents } from "@/testing/seed";
import { monthHasData } from "./month-has-data";

freshDatabase();

test("a month has data once something of its past days counts", async () => {
  fixClock("2026-11-09T08:00:00+03:30");
  const { id } = await seedClassroom();
  const [student] = await seedStudents({ id }, 1);
  if (!student) return expect.unreachable();
  const gone = { id: "gone", classroomId: id };
  await seedAttendance([gone], ["2026-11-02"]);
  await seedAttendance([student], ["2026-11-10"]);
  await repositories.dailyNote.upsert(id, "2026-11-03", " ");
  expect(await monthHasData(id, "1405-08")).toBe(false);

  // Midnight has passed here, but not in UTC: the point belongs to the first of Aban.
  const note = { studentId: student.id, title: "نظم", content: "", type: "positive" } as const;
  await repositories.studentNote.create({ ...note, date: "2026-10-22T20:50:00.000Z" });
  expect(await monthHasData(id, "1405-08")).toBe(true);
  expect(await monthHasData(id, "1405-07")).toBe(false);
  expect(await monthHasData(id, "1405-09")).toBe(false);
});
