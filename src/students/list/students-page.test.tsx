import { expect, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import { db } from "@/store/core/db";
import type { Student } from "@/store/core/records";
import { setReadOnlyMode } from "@/store/core/write-guards";
import { repositories } from "@/store/repositories/repositories";
import { STUDENT_CSV_HEADERS } from "@/students/csv/student-csv-file";
import { fixClock } from "@/testing/clock";
import { freshDatabase } from "@/testing/database";
import { installPhone } from "@/testing/fake-phone";
import { render } from "@/testing/render";
import { seedAttendance, seedClassroom, seedStudents } from "@/testing/seed";
import { StudentsPage } from "./students-page";

freshDatabase();

const press = (name: string) => page.getByRole("button", { name, exact: true }).click();
const search = page.getByRole("textbox", { name: "جستجو" });
const rows = page.getByRole("listitem");
const rowOf = (name: string) => rows.filter({ hasText: name });

async function seedNamed(classroom: { id: string }, ...names: string[]): Promise<Student[]> {
  const lists = names.map((name) => {
    const [firstName = "", lastName = ""] = name.split(" ");
    return seedStudents(classroom, 1, { firstName, lastName });
  });
  return (await Promise.all(lists)).flat();
}

/** As a finger that rests on the row until the selection begins. */
async function hold(name: string) {
  const link = page.getByRole("link", { name, exact: true }).element();
  const event = { bubbles: true, pointerId: 7, pointerType: "touch", isPrimary: true };
  link.dispatchEvent(new PointerEvent("pointerdown", event));
  await expect.element(page.getByRole("checkbox", { name: `انتخاب ${name} برای حذف` })).toBeChecked();
}

test("an open page follows a new number and a new student", async () => {
  const classroom = await seedClassroom();
  const [student] = await seedNamed(classroom, "زهرا محمدی");
  render(<StudentsPage />);
  await expect.element(page.getByRole("heading", { name: "دانش‌آموزان (۱)" })).toBeVisible();
  await repositories.student.update({ id: student?.id ?? "", parentPhone: "09121234567" });
  await expect.element(rowOf("زهرا محمدی")).toHaveTextContent("۰۹۱۲۱۲۳۴۵۶۷");
  await repositories.student.create({ classroomId: classroom.id, firstName: "علی", lastName: "احمدی" });
  await expect.element(rows.first()).toHaveTextContent("۱علی احمدی");
});

test("a student whose fields are null, as an old file may have them, is listed and found", async () => {
  const [student] = await seedNamed(await seedClassroom(), "زهرا محمدی", "علی احمدی");
  await db.students.update(student?.id ?? "", { familyStatus: null, extraPhones: null } as object);
  render(<StudentsPage />);
  await expect.element(rowOf("زهرا محمدی")).toBeVisible();
  await search.fill("زهرا");
  await expect.element(rowOf("علی احمدی")).not.toBeInTheDocument();
  await expect.element(rowOf("زهرا محمدی")).toBeVisible();
});

test("a failed read is no empty classroom", async () => {
  await seedClassroom();
  vi.spyOn(repositories.student, "getByClassroomId").mockRejectedValueOnce(new Error("disk"));
  render(<StudentsPage />);
  await expect.element(page.getByRole("alert")).toHaveTextContent("خطا در بارگذاری دانش‌آموزان");
  await expect.element(page.getByText("هنوز دانش‌آموزی ثبت نشده")).not.toBeInTheDocument();
});

test("only the students on the screen are selected together; deleting them keeps the others", async () => {
  const classroom = await seedClassroom();
  await seedNamed(classroom, "زهرا محمدی", "علی محمدی", "سارا وحیدی");
  render(<StudentsPage />);
  await search.fill("ققنوس");
  await expect.element(page.getByText("دانش‌آموزی با این نام یافت نشد")).toBeVisible();
  await search.fill("محمدی");
  await expect.element(rows.last()).toHaveTextContent("علی محمدی");
  await hold("زهرا محمدی");
  await press("انتخاب همه");
  await expect.element(page.getByText("۲ نفر انتخاب شده")).toBeVisible();
  await press("هیچ");
  await expect.element(page.getByRole("button", { name: "حذف" })).toBeDisabled();
  await press("انتخاب همه");

  await press("حذف");
  setReadOnlyMode(db.name, true);
  await press("بله، ۲ نفر حذف شود");
  await expect.element(page.getByRole("alert")).toHaveTextContent("۰ از ۲ حذف شد؛ ۲ نفر حذف نشدند");
  setReadOnlyMode(db.name, false);
  await hold("زهرا محمدی");
  await expect.element(page.getByRole("alert")).not.toBeInTheDocument();
  await press("حذف");
  await press("بله، ۱ نفر حذف شود");
  await press("پاک کردن جستجو");
  await expect.element(page.getByRole("heading", { name: "دانش‌آموزان (۲)" })).toBeVisible();
  await expect.element(rowOf("سارا وحیدی")).toBeVisible();
});

test("ordered by absences, each row tells them and opens them", async () => {
  const classroom = await seedClassroom();
  const students = await seedNamed(classroom, "زهرا محمدی", "علی محمدی", "سارا وحیدی");
  const [zahra, ali] = students;
  if (!zahra || !ali) throw new Error("Nobody was seeded.");
  const days = await seedAttendance([zahra, ali], ["2026-11-07", "2026-11-08", "2026-11-09"], [zahra.id]);
  await repositories.attendance.updateAbsenceFields(days[0]?.id ?? "", {
    excused: true,
    description: "بیمار بود",
  });
  await repositories.attendance.updateAbsenceFields(days[4]?.id ?? "", {
    excused: false,
    description: undefined,
  });
  render(<StudentsPage />);
  await press("چینش بر اساس: نام خانوادگی");
  await press("تعداد غیبت (نزولی)");
  await expect.element(rowOf("زهرا")).toHaveTextContent("۱زهرا محمدیغایب ۳موجه ۱غیرموجه ۱");
  await expect.element(rowOf("علی")).toHaveTextContent("۲علی محمدیغایب ۰");
  expect(rowOf("سارا").element().textContent).toBe("۳سارا وحیدی");

  await press("جزئیات ۳ غیبت زهرا محمدی");
  const sheet = page.getByRole("dialog", { name: "غیبت‌های زهرا محمدی" });
  const absences = sheet.getByRole("listitem");
  await expect.element(absences.first()).toHaveTextContent("دوشنبه ۱۸ آبان ۱۴۰۵غیرموجه");
  await expect.element(absences.last()).toHaveTextContent("شنبه ۱۶ آبان ۱۴۰۵علت: بیمار بودموجه");
});

test.each([
  ["2026-05-13", "۱۱ ساله", "تولد ۱ روز دیگر"],
  ["2026-05-14", "۱۲ ساله", "تولدش امروز"],
  ["2026-05-06", "۱۱ ساله", undefined],
])("on %s a student born on the 14th of May is %s", async (today, age, birthday) => {
  fixClock(`${today}T08:00:00+03:30`);
  const classroom = await seedClassroom();
  await seedStudents(classroom, 1, { firstName: "زهرا", lastName: "محمدی", birthdate: "2014-05-14" });
  render(<StudentsPage />);
  await press("چینش بر اساس: نام خانوادگی");
  await press("تاریخ تولد (صعودی)");
  const line = `۲۴ اردیبهشت ۱۳۹۳ · ${age}${birthday ?? ""}`;
  await expect.poll(() => rowOf("زهرا").element().textContent).toBe(`۱زهرا محمدی${line}`);
});

test("inside the phone a row calls the parents", async () => {
  installPhone();
  const classroom = await seedClassroom();
  const phones = { زهرا: "۰۹۱۲ ۱۲۳ ۴۵۶۷", علی: undefined, سارا: "ندارد" };
  for (const [firstName, parentPhone] of Object.entries(phones)) {
    await seedStudents(classroom, 1, { firstName, lastName: "محمدی", parentPhone });
  }
  render(<StudentsPage />);
  await expect
    .element(page.getByRole("link", { name: "تماس با والدین زهرا محمدی" }))
    .toHaveAttribute("href", "tel:09121234567");
  await expect.element(page.getByRole("button", { name: "شماره‌ی والدین ثبت نشده" })).toBeDisabled();
  await expect.element(page.getByRole("button", { name: "تماس با والدین سارا محمدی" })).toBeDisabled();
});

test("a class comes in by its file, and goes out to where the phone says", async () => {
  const phone = installPhone();
  await seedClassroom();
  render(<StudentsPage />);
  await press("فهرست دانش‌آموزان");
  await expect.element(page.getByRole("button", { name: "ذخیره در گوشی" })).toBeDisabled();
  const choose = (text: string) =>
    userEvent.upload(
      document.querySelector("input[type=file]") as HTMLElement,
      new File([text], "class.csv"),
    );

  const header = STUDENT_CSV_HEADERS.join(";");
  await choose(header);
  await expect.element(page.getByRole("alert")).toHaveTextContent("فایل فقط سرآیند دارد");
  await choose(`${header}\n;زهرا;محمدی\n;علی;کریمی;1234567890;;14/5/1392\n;زهرا;محمدی`);
  await expect.element(page.getByText("۳ ردیف؛ ۱ تکراری (رد می‌شود).")).toBeVisible();
  await expect
    .element(page.getByRole("alert"))
    .toHaveTextContent("تاریخ تولد در ۱ ردیف خوانده نشد (ردیف ۳)؛");
  await press("افزودن به کلاس «پنجم الف»");
  await expect.element(page.getByText("۱ افزوده، ۱ تکراری رد شد، ۱ خطا")).toBeVisible();

  await press("ذخیره در گوشی");
  await expect.element(page.getByText("ذخیره شد در Documents/Dorvik")).toBeVisible();
  expect(phone.readText("documents/Dorvik/dorvik-students-1.csv")).toContain("پنجم الف,زهرا,محمدی,");
  phone.plugins.Filesystem.writeFile.mockRejectedValueOnce(new Error("denied"));
  await press("ذخیره در گوشی");
  await expect.element(page.getByText("ذخیره شد در cache")).toBeVisible();
});
