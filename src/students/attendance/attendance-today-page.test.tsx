import { beforeEach, expect, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import { Router } from "wouter";
import { memoryLocation } from "wouter/memory-location";
import { adoptActiveClassroom } from "@/shell/classroom/active-classroom";
import { hasPendingWork } from "@/shell/classroom/pending-work";
import { getUnfinishedWork } from "@/shell/classroom/unfinished-work";
import { useClassroomSwitch } from "@/shell/classroom/use-classroom-switch";
import { db } from "@/store/core/db";
import type { Classroom } from "@/store/core/records";
import { repositories } from "@/store/repositories/repositories";
import { fixClock } from "@/testing/clock";
import { freshDatabase } from "@/testing/database";
import { setPageVisible } from "@/testing/fake-browser";
import { render } from "@/testing/render";
import { seedAttendance, seedClassroom, seedStudents } from "@/testing/seed";
import { AttendanceTodayPage } from "./attendance-today-page";

freshDatabase();
beforeEach(() => fixClock("2026-11-09T08:00:00+03:30"));

function open(query = "") {
  const { hook, searchHook } = memoryLocation({ path: `/attendance/today${query}` });
  return render(
    <Router hook={hook} searchHook={searchHook}>
      <AttendanceTodayPage />
    </Router>,
  );
}

function SwitchButton({ target }: { target: Classroom }) {
  const { confirming, requestSwitch, confirmSwitch } = useClassroomSwitch();
  return (
    <button type="button" onClick={() => void (confirming ? confirmSwitch(target) : requestSwitch(target))}>
      {confirming?.warning ?? "تعویض"}
    </button>
  );
}

const text = (words: string) => page.getByText(words, { exact: true });
const button = (name: string) => page.getByRole("button", { name, exact: true });
const status = (name: string) =>
  page.getByRole("button", { name: new RegExp(`^${name} (حاضر|غایب|تأخیر)$`) });
const note = text("✓ تغییرات آنی ذخیره می‌شوند");
const save = button("ثبت حضور و غیاب");

async function choose(day: string) {
  await page.getByRole("button", { name: /آبان ۱۴۰۵$/ }).click();
  await page.getByRole("dialog").getByRole("button", { name: day, exact: true }).click();
}

async function stored() {
  const rows = await db.attendance.toArray();
  return rows.map(({ date, status }) => `${date} ${status}`).sort();
}

test.each([
  ["no date", "", "امروز", "دوشنبه ۱۸ آبان"],
  ["an earlier day", "?date=2026-11-07", "روز انتخابی", "شنبه ۱۶ آبان"],
  ["a day to come", "?date=2026-11-10", "امروز", "دوشنبه ۱۸ آبان"],
  ["no real day", "?date=2026-02-30", "امروز", "دوشنبه ۱۸ آبان"],
  ["another form", "?date=2026-11-7", "امروز", "دوشنبه ۱۸ آبان"],
  ["nothing", "?date=", "امروز", "دوشنبه ۱۸ آبان"],
])("an address with %s", async (_, query, label, day) => {
  await seedStudents(await seedClassroom(), 1);
  open(query);
  await expect.element(text(day)).toBeVisible();
  await expect.element(text(label)).toBeVisible();
});

test("the exceptions are tapped, one gets its reason, and all is stored with one press", async () => {
  const classroom = await seedClassroom();
  await seedStudents(classroom, 1, { firstName: "زهرا", lastName: "کریمی" });
  await seedStudents(classroom, 1, { firstName: "علی", lastName: "احمدی" });
  open();
  await status("زهرا کریمی").click();
  await expect.poll(getUnfinishedWork).toHaveLength(1);
  await button("علت غیبت زهرا کریمی").click();
  await button("موجه").click();
  await page.getByRole("textbox").fill("  مریض بود ");
  // A thumb strays beside the sheet.
  await userEvent.click(document.querySelector(".scrim") as Element, { position: { x: 20, y: 20 } });
  await button("ذخیره").click();
  await expect.element(button("علت غیبت زهرا کریمی")).toHaveTextContent("علت (موجه)");
  await status("علی احمدی").click();
  await status("علی احمدی").click();
  expect(await db.attendance.count()).toBe(0);

  (save.element() as HTMLElement).focus();
  await userEvent.keyboard("{Enter}");
  await expect.element(note).toBeVisible();
  // Not lost with the pressed button.
  await expect.element(page.getByRole("status")).toHaveFocus();
  await expect.poll(getUnfinishedWork).toEqual([]);
  expect(await stored()).toEqual(["2026-11-09 absent", "2026-11-09 late"]);
  expect(await db.attendance.toArray()).toContainEqual(
    expect.objectContaining({ excused: true, description: "مریض بود" }),
  );

  await button("علت غیبت زهرا کریمی").click();
  await button("موجه").click();
  await page.getByRole("textbox").fill(" ");
  await button("ذخیره").click();
  await expect
    .poll(async () => (await db.attendance.toArray()).some((row) => "description" in row))
    .toBe(false);
  await expect.element(button("علت غیبت زهرا کریمی")).toHaveTextContent(/^علت$/);

  // Another device answers while the sheet stands open here.
  await button("علت غیبت زهرا کریمی").click();
  const { id = "" } = (await db.attendance.toArray()).find((row) => row.status === "absent") ?? {};
  await db.attendance.update(id, { excused: false, description: "سفر" });
  await expect.element(text("علت (غیرموجه)")).toBeInTheDocument();
  await button("موجه").click();
  await button("ذخیره").click();
  await expect
    .poll(() => db.attendance.get(id))
    .toEqual(expect.objectContaining({ excused: true, description: "سفر" }));
});

test("after a change that couldn't be stored nothing promises that changes are, until one is again", async () => {
  const classroom = await seedClassroom();
  await seedAttendance(await seedStudents(classroom, 1), ["2026-11-09"]);
  open();
  await expect.element(note).toBeVisible();
  const full = new DOMException("Full", "QuotaExceededError");
  vi.spyOn(repositories.attendance, "updateStatus").mockRejectedValueOnce(full);
  const chip = page.getByRole("button", { name: /(حاضر|غایب)$/ });
  await chip.click();
  await expect.element(note).not.toBeVisible();
  await expect.element(chip).toHaveTextContent("حاضر");
  await chip.click();
  await expect.element(note).toBeVisible();
  expect(await stored()).toEqual(["2026-11-09 absent"]);
});

test("each day has its own marks, also those that wait while the teacher looks at another day", async () => {
  const classroom = await seedClassroom();
  const students = await seedStudents(classroom, 1, { firstName: "علی", lastName: "احمدی" });
  await seedAttendance(students, ["2026-11-08"]);
  open();
  await status("علی احمدی").click();
  await choose("۱۷");
  await expect.element(text("روز انتخابی")).toBeVisible();
  await expect.element(status("علی احمدی")).toHaveTextContent("حاضر");
  await status("علی احمدی").click();
  await status("علی احمدی").click();
  await expect.poll(stored).toEqual(["2026-11-08 late"]);

  await button("پاک کردن تاریخ").click();
  await expect.element(text("امروز")).toBeVisible();
  await expect.element(status("علی احمدی")).toHaveTextContent("غایب");
  await save.click();
  await expect.poll(stored).toEqual(["2026-11-08 late", "2026-11-09 absent"]);
});

test("marks outlive the page, ask under the name of their day, and go with a confirmed switch of classroom", async () => {
  const classroom = await seedClassroom({ name: "امید" });
  await seedStudents(classroom, 1, { firstName: "علی", lastName: "احمدی" });
  const next = await seedClassroom({ name: "دانش", isActive: false });
  await adoptActiveClassroom(classroom.id);
  const earlier = open("?date=2026-11-07");
  await status("علی احمدی").click();
  earlier.rerender(null);
  const today = open();
  await status("علی احمدی").click();
  await status("علی احمدی").click();
  today.rerender(null);
  expect(getUnfinishedWork().map(({ label }) => label)).toEqual([
    "حضور و غیاب ثبت‌نشده‌ی شنبه ۱۶ آبان",
    "حضور و غیاب ثبت‌نشده",
  ]);
  expect(hasPendingWork()).toBe(false);

  const again = open("?date=2026-11-07");
  await expect.element(status("علی احمدی")).toHaveTextContent("غایب");
  again.rerender(null);
  render(<SwitchButton target={next} />);
  await button("تعویض").click();
  await page.getByRole("button", { name: /^حضور و غیاب ثبت‌نشده‌ی شنبه ۱۶ آبان، حضور/ }).click();
  await expect.poll(getUnfinishedWork).toEqual([]);
});

test("marks of a classroom of an earlier year, which can't be stored, go with the page", async () => {
  const classroom = await seedClassroom({ archivedAt: "2026-07-01T06:00:00.000Z" });
  await seedStudents(classroom, 1, { firstName: "علی", lastName: "احمدی" });
  await adoptActiveClassroom(classroom.id);
  const first = open();
  await status("علی احمدی").click();
  await expect.element(status("علی احمدی")).toHaveTextContent("غایب");
  first.rerender(null);
  open();
  await expect.element(status("علی احمدی")).toHaveTextContent("حاضر");
});

test("a page left open over night doesn't write into yesterday", async () => {
  const classroom = await seedClassroom();
  await seedAttendance(await seedStudents(classroom, 1), ["2026-11-09"]);
  open();
  await expect.element(note).toBeVisible();
  fixClock("2026-11-10T07:30:00+03:30");
  setPageVisible(true);
  await expect.element(text("سه‌شنبه ۱۹ آبان")).toBeVisible();
  await page.getByRole("button", { name: /حاضر$/ }).click();
  await save.click();
  await expect.poll(stored).toEqual(["2026-11-09 present", "2026-11-10 absent"]);
});

test("a reason that was being written over night belongs to the day of the absence", async () => {
  const classroom = await seedClassroom();
  const students = await seedStudents(classroom, 1, { firstName: "علی", lastName: "احمدی" });
  await seedAttendance(students, ["2026-11-09"], [students[0]?.id ?? ""]);
  open();
  await button("علت غیبت علی احمدی").click();
  await page.getByRole("textbox").fill("بیمار");
  fixClock("2026-11-10T07:30:00+03:30");
  setPageVisible(true);
  await button("ذخیره").click();
  await expect.element(text("سه‌شنبه ۱۹ آبان")).toBeVisible();
  await expect
    .poll(() => db.attendance.toArray())
    .toEqual([expect.objectContaining({ date: "2026-11-09", description: "بیمار" })]);
  expect(getUnfinishedWork()).toEqual([]);
});

test("the page turns to the new day though the student whose reason was asked for has gone meanwhile", async () => {
  const classroom = await seedClassroom();
  const students = await seedStudents(classroom, 2, { firstName: "علی", lastName: "احمدی" });
  const [first] = students;
  await seedAttendance(students, ["2026-11-09"], [first?.id ?? ""]);
  open();
  await button("علت غیبت علی احمدی").click();
  await expect.element(page.getByRole("textbox")).toBeVisible();
  await db.students.delete(first?.id ?? "");
  await expect.element(page.getByRole("textbox")).not.toBeInTheDocument();
  fixClock("2026-11-10T07:30:00+03:30");
  setPageVisible(true);
  await expect.element(text("سه‌شنبه ۱۹ آبان")).toBeVisible();
});

test("an empty classroom is told from a missing one", async () => {
  open();
  await expect.element(page.getByRole("alert")).toHaveTextContent("کلاس فعال یافت نشد");
  await seedClassroom();
  open();
  await expect.element(page.getByText("برای ثبت حضور و غیاب اول باید")).toBeVisible();
  expect(save.query()).toBeNull();
});
