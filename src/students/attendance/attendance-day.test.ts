import { expect, onTestFinished, test, vi } from "vitest";
import { switchActiveClassroom } from "@/shell/classroom/active-classroom";
import { getUnfinishedWork } from "@/shell/classroom/unfinished-work";
import { db } from "@/store/core/db";
import { createBaseEntity, isLive } from "@/store/core/ids";
import type { Attendance, Student } from "@/store/core/records";
import { setReadOnlyMode } from "@/store/core/write-guards";
import { repositories } from "@/store/repositories/repositories";
import { freshDatabase } from "@/testing/database";
import { loadAnew } from "@/testing/load-anew";
import { seedAttendance, seedClassroom, seedStudents } from "@/testing/seed";
import { until } from "@/testing/until";
import { type AttendanceDay, createAttendanceDay } from "./attendance-day";
import { unsavedMarks } from "./unsaved-marks";

freshDatabase();

const DAY = "2026-11-08";

const loadPage = () => loadAnew<typeof import("./attendance-day")>("students/attendance/attendance-day.ts");

async function openDay(): Promise<AttendanceDay> {
  const day = createAttendanceDay(DAY);
  onTestFinished(day.subscribe(() => {}));
  await until(() => expect(day.getSnapshot().isLoading).toBe(false));
  return day;
}

/** Three students, of whom the first `recorded` ones have been present that day. */
async function openClassroomDay(recorded = 0) {
  const classroom = await seedClassroom();
  const students = await seedStudents(classroom, 3);
  await seedAttendance(students.slice(0, recorded), [DAY]);
  const [first, second, third] = students.map(({ id }) => id);
  if (!first || !second || !third) throw new Error("Students are missing.");
  return { day: await openDay(), classroom, students, ids: [first, second, third] as const };
}

function shown(day: AttendanceDay, studentId: string) {
  const state = day.getSnapshot().states.find(({ student }) => student.id === studentId);
  const { status, excused, description } = state ?? {};
  return { status, excused, description };
}

async function storedRows(studentId: string) {
  const rows = (await db.attendance.toArray()).filter((row) => isLive(row) && row.studentId === studentId);
  return rows.map(({ date, status, excused, description }) => ({ date, status, excused, description }));
}

/** What another device or tab has written, and this page hasn't heard of yet. */
async function arrive(student: Student | undefined, fields: Partial<Attendance>) {
  if (student) await db.attendance.add({ ...createBaseEntity(), ...rowOf(student), ...fields });
}

/** As the browser does when one tab has marked somebody or saved the day. */
const tellOtherTabs = () => window.dispatchEvent(new StorageEvent("storage"));

const rowOf = ({ id, classroomId }: Student) =>
  ({ classroomId, studentId: id, date: DAY, status: "present" }) as const;

test("a new day is stored as a whole, under its own date, when the teacher saves it", async () => {
  const { day, ids } = await openClassroomDay();
  const [ali, zahra, amin] = ids;
  day.toggleStatus(zahra);
  day.updateAbsence(zahra, { excused: false, description: "سفر" });
  day.toggleStatus(amin);
  day.toggleStatus(amin);
  expect(day.getSnapshot()).toMatchObject({
    sessionMode: "new",
    summary: { total: 3, present: 1, absent: 1, late: 1 },
  });
  expect(await db.attendance.count()).toBe(0);

  const onDone = vi.fn();
  await day.saveSession(onDone);
  expect(onDone).toHaveBeenCalledOnce();
  expect(day.getSnapshot()).toMatchObject({ sessionMode: "existing", isSaving: false });
  expect(day.getSnapshot().states.every((state) => state.existingAttendanceId)).toBe(true);
  expect(await storedRows(ali)).toEqual([{ date: DAY, status: "present" }]);
  expect(await storedRows(zahra)).toEqual([
    { date: DAY, status: "absent", excused: false, description: "سفر" },
  ]);
  expect(await storedRows(amin)).toEqual([{ date: DAY, status: "late" }]);
});

test("marks of a page that the phone has ended wait for the teacher on the next one, until she has saved them", async () => {
  const { day, ids } = await openClassroomDay();
  day.toggleStatus(ids[1]);
  day.updateAbsence(ids[1], { excused: true, description: "سفر" });
  const next = (await loadPage()).createAttendanceDay(DAY);
  onTestFinished(next.subscribe(() => {}));
  await until(() =>
    expect(shown(next, ids[1])).toEqual({ status: "absent", excused: true, description: "سفر" }),
  );
  await next.saveSession();
  expect(await storedRows(ids[1])).toMatchObject([{ status: "absent", description: "سفر" }]);

  const last = (await loadPage()).createAttendanceDay(DAY);
  onTestFinished(last.subscribe(() => {}));
  await until(() => expect(last.getSnapshot().isLoading).toBe(false));
  expect(last.getSnapshot().sessionMode).toBe("existing");
});

test("marks wait also over a day that another device has stored since, but not those that it holds as well", async () => {
  const { day, students, ids } = await openClassroomDay();
  day.toggleStatus(ids[0]);
  day.toggleStatus(ids[1]);
  await arrive(students[0], { status: "absent" });
  await arrive(students[1], {});
  await arrive(students[2], { status: "late" });
  const next = (await loadPage()).createAttendanceDay(DAY);
  onTestFinished(next.subscribe(() => {}));
  await until(() => expect(next.getSnapshot().isLoading).toBe(false));
  expect(next.getSnapshot()).toMatchObject({ sessionMode: "new", summary: { absent: 2, late: 1 } });
  await next.saveSession();
  next.toggleStatus(ids[0]);
  await expect
    .poll(async () => (await Promise.all(ids.map(storedRows))).flat().map(({ status }) => status))
    .toEqual(["late", "absent", "late"]);
});

test("two tabs take one roll call: each shows what the other marks, and a correction stands after either has saved it", async () => {
  const { day, ids } = await openClassroomDay();
  const other = await openDay();
  const seenInBoth = () => [day, other].map((tab) => ids.map((id) => shown(tab, id).status));
  async function tap(tab: AttendanceDay, studentId: string) {
    tab.toggleStatus(studentId);
    tellOtherTabs();
    await until(() => expect(day.getSnapshot().summary).toEqual(other.getSnapshot().summary));
  }
  await tap(day, ids[0]);
  await tap(other, ids[0]);
  await tap(other, ids[1]);
  expect(seenInBoth()).toEqual(Array(2).fill(["late", "absent", "present"]));
  await other.saveSession();
  await until(() => expect(day.getSnapshot().sessionMode).toBe("existing"));
  other.toggleStatus(ids[0]);
  await expect.poll(seenInBoth).toEqual(Array(2).fill(["present", "absent", "present"]));
  expect(day.getSnapshot().sessionMode).toBe("existing");
});

test("a day shows as another tab has saved it, also if that one ended before its live queries told of it", async () => {
  const { day, students, ids } = await openClassroomDay();
  const table = db.backendDB().transaction("attendance", "readwrite").objectStore("attendance");
  for (const student of students) table.add({ ...createBaseEntity(), ...rowOf(student), status: "late" });
  tellOtherTabs();
  await expect.poll(() => shown(day, ids[0]).status).toBe("late");
});

test("a tab asks about marks of another one, as long as they aren't stored", async () => {
  const { day, classroom, students, ids } = await openClassroomDay();
  const [ali, zahra, amin] = ids;
  // As an earlier version kept them.
  localStorage.setItem(
    `dorvik-attendance-marks:${classroom.id} ${DAY}`,
    JSON.stringify({ [ali]: { status: "absent" }, [zahra]: { status: "absent" } }),
  );
  tellOtherTabs();
  await until(() => expect(getUnfinishedWork()).toHaveLength(1));
  await arrive(students[0], { status: "absent" });
  await until(() =>
    expect([...unsavedMarks.read({ classroomId: classroom.id, date: DAY }).keys()]).toEqual([zahra]),
  );
  await arrive(students[2], { status: "late" });
  await until(() => expect(shown(day, amin).status).toBe("late"));
  expect(getUnfinishedWork()).toHaveLength(1);
});

test("a mark touches no other one, which another tab may have changed a moment ago", async () => {
  const { day, ids } = await openClassroomDay();
  day.toggleStatus(ids[0]);
  const changes = (["setItem", "removeItem"] as const).map((name) => vi.spyOn(Storage.prototype, name));
  onTestFinished(() => changes.forEach((change) => void change.mockRestore()));
  day.toggleStatus(ids[1]);
  const touched = JSON.stringify(changes.map((change) => change.mock.calls));
  expect(touched).toContain(ids[1]);
  expect(touched).not.toContain(ids[0]);
});

test("marks taken back leave nothing to save", async () => {
  const { day, classroom, ids } = await openClassroomDay();
  for (let tap = 0; tap < 3; tap++) day.toggleStatus(ids[0]);
  expect(unsavedMarks.read({ classroomId: classroom.id, date: DAY }).size).toBe(0);
});

test("whoever is deleted after being marked gets no row", async () => {
  const { day, ids } = await openClassroomDay();
  day.toggleStatus(ids[0]);
  await repositories.student.delete(ids[0]);
  await until(() => expect(day.getSnapshot().summary.total).toBe(2));
  await day.saveSession();
  day.toggleStatus(ids[1]);
  await expect.poll(() => storedRows(ids[1])).toMatchObject([{ status: "absent" }]);
  expect(await storedRows(ids[0])).toEqual([]);
});

test("rows that came from another device while the day was being marked stay, except where this teacher marked", async () => {
  const { day, ids, students } = await openClassroomDay();
  const [ali, zahra, amin] = ids;
  day.toggleStatus(ali);
  day.toggleStatus(zahra);
  await arrive(students[0], { status: "late" });
  await arrive(students[2], { status: "absent", description: "بیمار" });
  await day.saveSession();
  expect(await storedRows(ali)).toEqual([{ date: DAY, status: "absent" }]);
  expect(await storedRows(zahra)).toEqual([{ date: DAY, status: "absent" }]);
  expect(await storedRows(amin)).toEqual([{ date: DAY, status: "absent", description: "بیمار" }]);
  expect(shown(day, amin)).toEqual({ status: "absent", description: "بیمار" });
});

test("a mark made or taken back while the day is being saved counts too, also over the row of another device", async () => {
  const { day, students, ids } = await openClassroomDay();
  const [ali, zahra, amin] = ids;
  for (const id of [ali, amin]) day.toggleStatus(id);
  await arrive(students[0], { status: "late" });
  await until(() => expect(day.getSnapshot().states.some((state) => state.existingAttendanceId)).toBe(true));
  const saving = day.saveSession();
  for (const id of [amin, amin, ali, ali, zahra]) day.toggleStatus(id);
  await saving;
  expect(ids.map((id) => shown(day, id).status)).toEqual(["present", "absent", "present"]);
  await expect
    .poll(async () => (await Promise.all(ids.map(storedRows))).flat().map(({ status }) => status))
    .toEqual(["present", "absent", "present"]);
});

test("a mark taken back while the day is being saved is not lost to another tab that doesn't know of the save", async () => {
  const { day, ids } = await openClassroomDay();
  await openDay();
  day.toggleStatus(ids[0]);
  const read = vi.spyOn(repositories.attendance, "getByDate").mockResolvedValue([]);
  const saving = day.saveSession();
  for (let tap = 0; tap < 2; tap++) day.toggleStatus(ids[0]);
  tellOtherTabs();
  await saving;
  read.mockRestore();
  await expect.poll(() => storedRows(ids[0])).toEqual([{ date: DAY, status: "present" }]);
});

test("a refused save keeps the marks and can be tried again", async () => {
  const { day, ids } = await openClassroomDay();
  day.toggleStatus(ids[0]);
  setReadOnlyMode(db.name, true);
  const onDone = vi.fn();
  await day.saveSession(onDone);
  expect(onDone).not.toHaveBeenCalled();
  expect(day.getSnapshot()).toMatchObject({ error: "خطا در ذخیره حضور و غیاب", sessionMode: "new" });
  expect(shown(day, ids[0]).status).toBe("absent");
  setReadOnlyMode(db.name, false);
  await day.saveSession(onDone);
  expect(onDone).toHaveBeenCalledOnce();
  expect(day.getSnapshot()).toMatchObject({ error: null, sessionMode: "existing" });
});

test("the taps on a student without a row make one row, which holds the last of them", async () => {
  const { day, ids } = await openClassroomDay(2);
  const newcomer = ids[2];
  expect(shown(day, newcomer).status).toBe("present");
  day.toggleStatus(newcomer);
  day.updateAbsence(newcomer, { description: "سفر" });
  await expect
    .poll(() => storedRows(newcomer))
    .toEqual([{ date: DAY, status: "absent", description: "سفر" }]);
  for (let tap = 0; tap < 4; tap++) day.toggleStatus(newcomer);
  expect(shown(day, newcomer).status).toBe("late");
  await expect.poll(() => storedRows(newcomer)).toEqual([{ date: DAY, status: "late" }]);
});

test("a tap finds the row that another device has made in the meantime", async () => {
  const { day, ids, students } = await openClassroomDay(2);
  await arrive(students[2], { status: "absent", description: "بیمار" });
  day.toggleStatus(ids[2]);
  await expect.poll(() => shown(day, ids[2]).description).toBe("بیمار");
  expect(await storedRows(ids[2])).toEqual([{ date: DAY, status: "absent", description: "بیمار" }]);
});

test("after a failed tap the stored row shows again, with its reason", async () => {
  const { day, ids } = await openClassroomDay(3);
  const absence = { status: "absent", excused: true, description: "بیمار" };
  day.toggleStatus(ids[0]);
  day.updateAbsence(ids[0], { excused: true, description: "بیمار" });
  await expect.poll(() => storedRows(ids[0])).toEqual([{ date: DAY, ...absence }]);
  setReadOnlyMode(db.name, true);
  day.toggleStatus(ids[0]);
  expect(shown(day, ids[0])).toEqual({ status: "late" });
  await expect.poll(() => shown(day, ids[0])).toEqual(absence);
});

test("a failed tap doesn't undo a later one", async () => {
  const { day, ids } = await openClassroomDay(3);
  const fail = vi
    .spyOn(repositories.attendance, "updateStatus")
    .mockRejectedValueOnce(new Error("Disk full"));
  onTestFinished(() => fail.mockRestore());
  const seen: unknown[] = [];
  onTestFinished(day.subscribe(() => seen.push(shown(day, ids[0]).status)));
  day.toggleStatus(ids[0]);
  day.toggleStatus(ids[0]);
  await expect.poll(() => storedRows(ids[0])).toEqual([{ date: DAY, status: "late" }]);
  await expect.poll(() => fail.mock.calls.length).toBe(2);
  expect(seen).not.toContain("present");
});

test("a day stays with its classroom when the teacher switches in the middle", async () => {
  const { day, ids, students } = await openClassroomDay(3);
  const next = await seedClassroom({ name: "ششم ب", isActive: false });
  await seedStudents(next, 1);
  day.toggleStatus(ids[0]);
  await switchActiveClassroom(next.id);
  day.toggleStatus(ids[1]);
  await expect.poll(() => storedRows(ids[0])).toEqual([{ date: DAY, status: "absent" }]);
  await expect.poll(() => storedRows(ids[1])).toEqual([{ date: DAY, status: "absent" }]);
  await seedStudents({ id: students[0]?.classroomId ?? "" }, 1);
  await expect.poll(() => day.getSnapshot().summary.total).toBe(4);
});

test("without an active classroom it says so, and a failed read is told from an empty classroom", async () => {
  expect((await openDay()).getSnapshot()).toMatchObject({ error: "کلاس فعال یافت نشد", states: [] });
  await seedClassroom();
  const fail = vi.spyOn(repositories.attendance, "getByDate").mockRejectedValueOnce(new Error("Unreadable"));
  onTestFinished(() => fail.mockRestore());
  expect((await openDay()).getSnapshot().error).toBe("خطا در بارگذاری اطلاعات حضور و غیاب");
  expect((await openDay()).getSnapshot()).toMatchObject({ error: null, states: [], sessionMode: "new" });
});
