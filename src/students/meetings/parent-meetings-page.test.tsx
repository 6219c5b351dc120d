import { beforeEach, expect, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import { adoptActiveClassroom } from "@/shell/classroom/active-classroom";
import { getPendingWork } from "@/shell/classroom/pending-work";
import { db } from "@/store/core/db";
import type { Student } from "@/store/core/records";
import { TeacherError } from "@/store/core/teacher-error";
import { repositories } from "@/store/repositories/repositories";
import { fixClock } from "@/testing/clock";
import { freshDatabase } from "@/testing/database";
import { render } from "@/testing/render";
import { seedAttendance, seedClassroom, seedStudents } from "@/testing/seed";
import { until } from "@/testing/until";
import { ParentMeetingSheet } from "./parent-meeting-sheet";
import { ParentMeetingsPage } from "./parent-meetings-page";

freshDatabase();
let maryam: Student | undefined;
let ali: Student | undefined;

beforeEach(async () => {
  fixClock("2026-11-09T10:00:00+03:30");
  const classroom = await seedClassroom();
  await adoptActiveClassroom(classroom.id);
  [maryam] = await seedStudents(classroom, 1, { firstName: "مریم", lastName: "نادری" });
  [ali] = await seedStudents(classroom, 1, { firstName: "علی", lastName: "احمدی" });
});

const button = (name: string | RegExp) => page.getByRole("button", { name });

async function fillIn() {
  await button(/^تاریخ جلسه|تاریخ را انتخاب کن/).click();
  await page.getByRole("gridcell", { name: /^۱۸/ }).or(button(/^۱۸/)).first().click();
  await page.getByRole("textbox", { name: "موضوع جلسه" }).fill("غیبت‌ها");
  await page.getByRole("textbox", { name: "نتیجه / تصمیم" }).fill("تماس هر هفته");
}

test("a meeting is recorded, though a thumb strays beside its sheet, told in the history and deleted again", async () => {
  render(<ParentMeetingsPage />);
  await expect.element(page.getByText("هنوز جلسه‌ای ثبت نشده")).toBeVisible();
  await button("جلسه").click();
  await expect.element(button("ثبت جلسه")).toBeDisabled();
  await button("مریم نادری").click();
  expect(getPendingWork()).toMatchObject([{ label: "جلسه‌ی والدین ثبت‌نشده" }]);
  await fillIn();
  // Another tab deletes a student who is among them.
  await button("علی احمدی").click();
  await repositories.student.delete(ali?.id ?? "");
  await expect.element(button("علی احمدی")).not.toBeInTheDocument();
  // The calendar slides away with a scrim of its own.
  const scrims = () => document.querySelectorAll(".scrim");
  await expect.poll(() => scrims().length).toBe(1);
  await userEvent.click(scrims()[0] as Element, { position: { x: 20, y: 20 } });
  await button("ثبت جلسه").click();
  await expect.element(page.getByRole("heading", { name: "غیبت‌ها" })).toBeVisible();
  expect(getPendingWork()).toEqual([]);
  expect((await db.parentMeetings.toArray())[0]?.studentIds).toEqual([maryam?.id]);

  await button("حذف جلسه").click();
  await button("حذف").last().click();
  await expect.element(page.getByText("هنوز جلسه‌ای ثبت نشده")).toBeVisible();
});

test("from a profile the meeting belongs to the student's classroom, and a refusal keeps the words", async () => {
  const other = await seedClassroom({ name: "ششم" });
  await adoptActiveClassroom(other.id);
  const refuse = vi
    .spyOn(repositories.parentMeeting, "create")
    .mockRejectedValueOnce(new TeacherError("کلاس بایگانی است."));
  const done = vi.fn();
  render(<ParentMeetingSheet open presetStudentId={maryam?.id} onClose={done} />);
  await expect.element(button("علی احمدی")).toBeVisible();
  await fillIn();
  await button("ثبت جلسه").click();
  await expect.element(page.getByText("کلاس بایگانی است.")).toBeVisible();
  await button("ثبت جلسه").click();
  await until(() => expect(done).toHaveBeenCalled());
  refuse.mockRestore();
  expect(await repositories.parentMeeting.getByStudent(maryam?.id ?? "")).toMatchObject([
    { classroomId: maryam?.classroomId, topic: "غیبت‌ها" },
  ]);
});

test("a sheet that is opened again at once begins anew and isn't closed by the meeting before", async () => {
  const done = vi.fn();
  const sheet = (open: boolean) => (
    <ParentMeetingSheet open={open} presetStudentId={maryam?.id} onClose={done} />
  );
  const { rerender } = render(sheet(true));
  await fillIn();
  await button("ثبت جلسه").click();
  await expect.element(page.getByText("جلسه ثبت شد")).toBeVisible();
  rerender(sheet(false));
  rerender(sheet(true));
  done.mockClear();
  await expect.element(page.getByRole("textbox", { name: "موضوع جلسه" })).toHaveValue("");
  // Whatever the first meeting has left to do comes before this.
  await new Promise((resolve) => setTimeout(resolve, 700));
  expect(done).not.toHaveBeenCalled();
});

test("students who can't be read are not called missing", async () => {
  const refuse = vi.spyOn(repositories.student, "getByClassroomId").mockRejectedValue(new Error("closed"));
  render(<ParentMeetingSheet open onClose={() => {}} />);
  await until(() => expect(refuse).toHaveBeenCalled());
  await expect.element(page.getByRole("textbox", { name: "موضوع جلسه" })).toBeVisible();
  expect(page.getByText("هنوز دانش‌آموزی ثبت نشده").query()).toBeNull();
  refuse.mockRestore();
});

test("a suggestion stays within the page, whatever the student is called", async () => {
  const students = await seedStudents({ id: ali?.classroomId ?? "" }, 1, { lastName: "ی".repeat(150) });
  await seedAttendance(students, ["2026-11-07", "2026-11-08"], [students[0]?.id ?? ""]);
  render(<ParentMeetingsPage />);
  const name = page.getByText(/یییی/).first();
  await expect.element(name).toBeVisible();
  expect(name.element().getBoundingClientRect().left).toBeGreaterThanOrEqual(0);
});

test("a history that can't be read is no empty one", async () => {
  const refuse = vi
    .spyOn(repositories.parentMeeting, "getByClassroom")
    .mockRejectedValue(new Error("closed"));
  render(<ParentMeetingsPage />);
  await expect.element(page.getByText("خطا در بارگذاری جلسات")).toBeVisible();
  refuse.mockRestore();
});
