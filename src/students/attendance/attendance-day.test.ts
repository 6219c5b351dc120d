import { expect, onTestFinished, test, vi } from "vitest";
import { switchActiveClassroom } from "@/shell/classroom/active-classroom";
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
import { marksCopy } from "./marks-copy";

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
  return { day: await openDay(), students, ids: [first, second, third] as const };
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

const rowOf = ({ id, classroomId }: Student) =>
  ({ classroomId, studentId: id, date: DAY, status: "present" }) as const;

/** As the browser tells the other tabs what this one has just changed. */
function changeOfMarks([student]: readonly Student[]): StorageEvent {
  const key = `dorvik-attendance-marks:${student?.classroomId} ${DAY}`;
  return new StorageEvent("storage", {
    key,
    newValue: localStorage.getItem(key),
    storageArea: localStorage,
  });
}

test("a new day is stored as a whole, under its own date, when the teacher saves it", async () => {
  const { day, ids } = await openClassroomDay();
  const [ali, zahra, amin] = ids;
  day.toggleStatus(zahra);
  day.updateAbsence(zahra, { excused: false, description: "سفر" });
  day.toggleStatus(amin);
  day.toggleStatus(amin);
  expect(day.getSnapshot()).toMatchObject({
    sessionMode: "new",
    hasUnsavedMarks: true,
    summary: { total: 3, present: 1, absent: 1, late: 1 },
  });
  expect(await db.attendance.count()).toBe(0);

  const onDone = vi.fn();
  await day.saveSession(onDone);
  expect(onDone).toHaveBeenCalledOnce();
  expect(day.getSnapshot()).toMatchObject({
    sessionMode: "existing",
    hasUnsavedMarks: false,
    isSaving: false,
  });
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
  await until(() => expect(next.getSnapshot().hasUnsavedMarks).toBe(true));
  expect(shown(next, ids[1])).toEqual({ status: "absent", excused: true, description: "سفر" });
  await next.saveSession();
  expect(await storedRows(ids[1])).toMatchObject([{ status: "absent", description: "سفر" }]);

  const last = (await loadPage()).createAttendanceDay(DAY);
  onTestFinished(last.subscribe(() => {}));
  await until(() => expect(last.getSnapshot().isLoading).toBe(false));
  expect(last.getSnapshot()).toMatchObject({ hasUnsavedMarks: false, sessionMode: "existing" });
});

test("marks of an ended page don't stand over a day that was saved elsewhere since", async () => {
  const { day, students, ids } = await openClassroomDay();
  day.toggleStatus(ids[1]);
  for (const student of students) await arrive(student, {});
  sessionStorage.clear();
  const next = (await loadPage()).createAttendanceDay(DAY);
  onTestFinished(next.subscribe(() => {}));
  await until(() => expect(next.getSnapshot().isLoading).toBe(false));
  expect(next.getSnapshot()).toMatchObject({ hasUnsavedMarks: false, summary: { present: 3, absent: 0 } });
});

test("a reloaded tab still has its marks after another one has saved the day, over what that one stored", async () => {
  const { day, students, ids } = await openClassroomDay();
  day.toggleStatus(ids[1]);
  await arrive(students[0], { status: "late" });
  await arrive(students[1], {});
  localStorage.clear();
  const next = (await loadPage()).createAttendanceDay(DAY);
  onTestFinished(next.subscribe(() => {}));
  await until(() => expect(next.getSnapshot().isLoading).toBe(false));
  expect(next.getSnapshot()).toMatchObject({
    hasUnsavedMarks: true,
    summary: { present: 1, absent: 1, late: 1 },
  });
  await next.saveSession();
  expect((await Promise.all(ids.map(storedRows))).flat()).toMatchObject([
    { status: "late" },
    { status: "absent" },
    { status: "present" },
  ]);
});

test("a page that ends keeps the marks of every tab, but for those taken back", async () => {
  const { day, ids } = await openClassroomDay();
  const other = await openDay();
  day.toggleStatus(ids[0]);
  other.toggleStatus(ids[1]);
  for (let tap = 0; tap < 3; tap++) day.toggleStatus(ids[2]);
  expect((await openDay()).getSnapshot().summary).toMatchObject({ present: 1, absent: 2 });
});

test("what a tab took over from another one makes way for what that one saves, its own marks wait on", async () => {
  const { day, ids } = await openClassroomDay();
  day.toggleStatus(ids[0]);
  sessionStorage.clear();
  const other = await openDay();
  other.toggleStatus(ids[1]);
  day.toggleStatus(ids[0]);
  await day.saveSession();
  await expect.poll(() => shown(other, ids[0]).status).toBe("late");
  await other.saveSession();
  expect((await Promise.all(ids.map(storedRows))).flat()).toMatchObject([
    { status: "late" },
    { status: "absent" },
    { status: "present" },
  ]);
});

test.each([
  { taps: 1, status: "late", moment: "at once" },
  { taps: 1, status: "late", moment: "after the saved day" },
  { taps: 2, status: "present", moment: "at once" },
  { taps: 2, status: "present", moment: "after the saved day" },
])(
  "a mark that another tab has made $status stays so in both, heard of $moment",
  async ({ taps, status, moment }) => {
    const { day, ids, students } = await openClassroomDay();
    day.toggleStatus(ids[0]);
    sessionStorage.clear();
    const other = await openDay();
    const changes: StorageEvent[] = [];
    for (let tap = 0; tap < taps; tap++) {
      other.toggleStatus(ids[0]);
      changes.push(changeOfMarks(students));
    }
    if (moment === "at once") for (const change of changes) window.dispatchEvent(change);
    await other.saveSession();
    await until(() => expect(day.getSnapshot().states[0]?.existingAttendanceId).toBeDefined());
    // A page that the phone has put to sleep.
    if (moment !== "at once") for (const change of changes) window.dispatchEvent(change);
    expect(day.getSnapshot().hasUnsavedMarks).toBe(false);
    expect([shown(day, ids[0]).status, shown(other, ids[0]).status]).toEqual([status, status]);
  },
);

test("a mark that another tab takes back and makes again shows in this one too, and is stored from here", async () => {
  const { day, ids, students } = await openClassroomDay();
  day.toggleStatus(ids[0]);
  sessionStorage.clear();
  const other = await openDay();
  const statuses = [];
  for (let tap = 0; tap < 3; tap++) {
    other.toggleStatus(ids[0]);
    window.dispatchEvent(changeOfMarks(students));
    statuses.push(shown(day, ids[0]).status);
  }
  expect(statuses).toEqual(["late", "present", "absent"]);
  await day.saveSession();
  expect(await storedRows(ids[0])).toMatchObject([{ status: "absent" }]);
});

test("a mark that another tab has stored doesn't come back over its correction there", async () => {
  const { day, ids } = await openClassroomDay();
  day.toggleStatus(ids[0]);
  sessionStorage.clear();
  const other = await openDay();
  await other.saveSession();
  await until(() =>
    expect(day.getSnapshot()).toMatchObject({ sessionMode: "existing", hasUnsavedMarks: false }),
  );
  other.toggleStatus(ids[0]);
  await expect.poll(() => shown(day, ids[0]).status).toBe("late");
});

test("a stored day goes on storing every tap while another tab still has marks of its own", async () => {
  const { day, ids, students } = await openClassroomDay();
  day.toggleStatus(ids[0]);
  await day.saveSession();
  marksCopy.change(`${students[0]?.classroomId} ${DAY}`, ids[0], { status: "late" });
  for (const id of [ids[0], ids[1]]) day.toggleStatus(id);
  window.dispatchEvent(changeOfMarks(students));
  expect(day.getSnapshot()).toMatchObject({ sessionMode: "existing", hasUnsavedMarks: false });
});

test("a mark that another tab takes back while the day is being saved isn't stored", async () => {
  const { day, ids, students } = await openClassroomDay();
  day.toggleStatus(ids[0]);
  sessionStorage.clear();
  const other = await openDay();
  const saving = day.saveSession();
  for (let tap = 0; tap < 2; tap++) other.toggleStatus(ids[0]);
  window.dispatchEvent(changeOfMarks(students));
  await saving;
  await expect.poll(() => storedRows(ids[0])).toEqual([{ date: DAY, status: "present" }]);
});

test("marks taken back leave nothing to save", async () => {
  const { day, ids } = await openClassroomDay();
  for (let tap = 0; tap < 3; tap++) day.toggleStatus(ids[0]);
  expect(day.getSnapshot().hasUnsavedMarks).toBe(false);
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

test("what another tab saves shows by itself, and unsaved marks still wait for the teacher", async () => {
  const { day, ids, students } = await openClassroomDay();
  const other = await openDay();
  other.toggleStatus(ids[0]);
  day.toggleStatus(ids[1]);
  await other.saveSession();
  await expect.poll(() => shown(day, ids[0]).status).toBe("absent");
  expect(day.getSnapshot()).toMatchObject({ sessionMode: "new", hasUnsavedMarks: true });
  await day.saveSession();
  await expect.poll(() => shown(other, ids[1]).status).toBe("absent");
  expect(await db.attendance.count()).toBe(students.length);
});

test("a mark made while the day is being saved is stored too", async () => {
  const { day, ids } = await openClassroomDay();
  day.toggleStatus(ids[0]);
  const saving = day.saveSession();
  for (let tap = 0; tap < 2; tap++) day.toggleStatus(ids[0]);
  day.toggleStatus(ids[1]);
  await saving;
  expect([shown(day, ids[0]).status, shown(day, ids[1]).status]).toEqual(["present", "absent"]);
  await expect.poll(() => storedRows(ids[0])).toEqual([{ date: DAY, status: "present" }]);
  await expect.poll(() => storedRows(ids[1])).toEqual([{ date: DAY, status: "absent" }]);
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
