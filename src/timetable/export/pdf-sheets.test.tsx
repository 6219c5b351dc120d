import { useState } from "react";
import { expect, test } from "vitest";
import { page } from "vitest/browser";
import { fixClock } from "@/testing/clock";
import { freshDatabase } from "@/testing/database";
import { catchDownloads } from "@/testing/downloads";
import { installPhone } from "@/testing/fake-phone";
import { render } from "@/testing/render";
import { seedClassroom } from "@/testing/seed";
import type { ScheduleDayView } from "@/timetable/model/combined-week";
import { buildTeacherWeek } from "@/timetable/model/teacher-week";
import { SchedulePdfSheet } from "./schedule-pdf-sheet";
import { TeacherWeekPdfSheet } from "./teacher-week-pdf-sheet";

freshDatabase();

const lesson = {
  scheduleId: "a",
  subjectId: "a",
  subjectName: "علوم",
  subjectColor: "#123456",
  subjectIcon: "",
};
const saturday = { dayOfWeek: 1, dayName: "شنبه", lessons: [{ ...lesson, lessonOrder: 1 }] };

function ClassPage({ days = [saturday] }: { days?: ScheduleDayView[] }) {
  const [isOpen, setOpen] = useState(true);
  return (
    <>
      <button type="button" onClick={() => setOpen(true)}>
        دانلود
      </button>
      <SchedulePdfSheet open={isOpen} onOpenChange={setOpen} days={days} />
    </>
  );
}

const template = (name: string) => page.getByRole("radio", { name });
const press = (name: string) => page.getByRole("button", { name }).click();
const status = () => page.getByRole("status");

test("the chosen look of the class's own week becomes a download, and every opening starts afresh", async () => {
  fixClock("2026-11-09T08:00:00+03:30");
  const downloads = catchDownloads();
  await seedClassroom({ name: "هفتم ب" });
  render(<ClassPage />);
  await expect.element(page.getByText("کلاس هفتم ب").first()).toBeInTheDocument();
  await expect.element(template("کلاسیک")).toBeChecked();
  await template("مینیمال").click();
  await press("ذخیره");
  await expect.element(status()).toHaveTextContent("PDF با نام «dorvik-schedule-1405-08-18.pdf» دانلود شد.");
  expect(downloads.map(({ name }) => name)).toEqual(["dorvik-schedule-1405-08-18.pdf"]);
  await expect.element(template("مینیمال")).toBeChecked();

  await press("بستن");
  await expect.element(page.getByRole("dialog")).not.toBeInTheDocument();
  await press("دانلود");
  await expect.element(template("کلاسیک")).toBeChecked();
  await expect.element(status()).toBeEmptyDOMElement();
});

test("on a phone the teacher reads where the file really went, and that a closed share did no harm", async () => {
  const phone = installPhone();
  phone.plugins.Filesystem.writeFile.mockRejectedValueOnce(new Error("Permission denied"));
  phone.plugins.Share.share.mockRejectedValueOnce(new Error("Share canceled"));
  render(<ClassPage />);
  await press("ذخیره");
  await expect.element(status()).toHaveTextContent("ذخیره شد در cache");
  expect([...phone.files.keys()]).toEqual([
    expect.stringMatching(/^cache\/Dorvik\/dorvik-schedule-.*\.pdf$/),
  ]);
  await press("اشتراک‌گذاری");
  await expect.element(status()).toHaveTextContent("اشتراک لغو شد؛ فایل موقت پاک شد.");
  await press("اشتراک‌گذاری");
  await expect.element(status()).toHaveTextContent("PDF ساخته شد و برگه‌ی اشتراک باز شد.");
});

test("a timetable emptied meanwhile is refused in words", async () => {
  const { rerender } = render(<ClassPage />);
  await expect.element(template("کلاسیک")).toBeChecked();
  rerender(<ClassPage days={[{ ...saturday, lessons: [] }]} />);
  await press("ذخیره");
  await expect.element(status()).toHaveTextContent("اول برنامه‌ی هفتگی را تنظیم کن.");
});

test("the week of all classes has one look and its own file", async () => {
  const phone = installPhone();
  const classroom = await seedClassroom({ name: "هفتم ب" });
  const { id: classroomId } = classroom;
  const row = { ...classroom, id: "row", classroomId, dayOfWeek: 1, lessonOrder: 1, subjectId: "a" };
  const week = buildTeacherWeek({
    classrooms: [classroom],
    schedules: [row],
    subjects: [{ id: "a", name: "علوم" }],
    now: new Date(),
  });
  render(<TeacherWeekPdfSheet open onOpenChange={() => {}} week={week} />);
  await expect.element(page.getByRole("radio")).not.toBeInTheDocument();
  await press("ذخیره");
  await expect.element(status()).toHaveTextContent("ذخیره شد در Documents/Dorvik");
  expect([...phone.files.keys()]).toEqual([expect.stringMatching(/dorvik-my-week-.*\.pdf$/)]);
});
