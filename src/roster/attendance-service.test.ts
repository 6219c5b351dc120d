import { expect, test } from "vitest";
import { freshDatabase } from "@/testing/database";
import { seedClassroom, seedStudents } from "@/testing/seed";
import { attendanceService } from "./attendance-service";

freshDatabase();

test("taps lead from present to absent to late and back", () => {
  expect(
    ["present", "absent", "late"].map((status) => attendanceService.getNextStatus(status as never)),
  ).toEqual(["absent", "late", "present"]);
});

test("only an absence keeps an excuse and a reason", async () => {
  const classroom = await seedClassroom();
  const students = await seedStudents(classroom, 2);
  const details = { excused: false, description: "بیمار" };
  const [absent, late] = await attendanceService.saveSession(
    students.map((student, place) => ({ student, status: place ? "late" : "absent", ...details })),
    classroom.id,
  );
  if (!absent || !late) throw new Error("Not saved");
  expect(absent).toMatchObject(details);
  expect(late).not.toHaveProperty("excused");

  expect(await attendanceService.updateAbsenceDetails(late.id, details)).not.toHaveProperty("description");
  const undecided = await attendanceService.updateAbsenceDetails(absent.id, { description: "سفر" });
  expect(undecided).toMatchObject({ description: "سفر" });
  expect(undecided).not.toHaveProperty("excused");
  expect(await attendanceService.toggleStatus(absent.id, "present")).not.toHaveProperty("description");
});

test("days are counted and listed from the newest", () => {
  const row = (date: string, status: "present" | "absent" | "late") => ({ date, status }) as never;
  const rows = [row("2027-01-04", "late"), row("2027-01-05", "present"), row("2027-01-05", "absent")];
  expect(attendanceService.groupByDate(rows)).toEqual([
    { date: "2027-01-05", summary: { total: 2, present: 1, absent: 1, late: 0 } },
    { date: "2027-01-04", summary: { total: 1, present: 0, absent: 0, late: 1 } },
  ]);
});

test("a deleted day is free again", async () => {
  const classroom = await seedClassroom();
  const [student] = await seedStudents(classroom, 1);
  if (!student) throw new Error("No student");
  await attendanceService.saveSession([{ student, status: "present" }], classroom.id);
  const today = attendanceService.getTodayDate();
  expect(await attendanceService.deleteDaySession(classroom.id, today)).toBe(1);
  expect(await attendanceService.hasSessionForToday(classroom.id)).toBe(false);
  expect(await attendanceService.deleteDaySession(classroom.id, today)).toBe(0);
});
