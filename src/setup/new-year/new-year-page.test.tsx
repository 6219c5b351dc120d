import { expect, test, vi } from "vitest";
import { page } from "vitest/browser";
import { Router } from "wouter";
import { memoryLocation } from "wouter/memory-location";
import { db } from "@/store/core/db";
import { repositories } from "@/store/repositories/repositories";
import { fixClock } from "@/testing/clock";
import { freshDatabase } from "@/testing/database";
import { render } from "@/testing/render";
import { SCHOOL_LINK } from "@/testing/school-link";
import { seedClassroom, seedStudents, seedSubjects } from "@/testing/seed";
import { NewYearPage } from "./new-year-page";

freshDatabase();
const press = (name: string) => page.getByRole("button", { name, exact: true }).click();
const choose = (name: string) => page.getByRole("radio", { name, exact: true }).click();
const card = (name: string) => page.getByRole("region", { name });

function open(path = "/new-year") {
  fixClock("2026-09-22T08:00:00+03:30");
  const { hook, searchHook } = memoryLocation({ path });
  render(
    <Router hook={hook} searchHook={searchHook}>
      <NewYearPage />
    </Router>,
  );
}

test("one class moves up without the pupil who leaves, another is archived, a third waits, and a failure changes nothing", async () => {
  await seedSubjects(5);
  const fourth = await seedClassroom({ name: "چهارم الف", grade: 4, yearStart: 1404 });
  const students = await seedStudents(fourth, 3, { specialNeeds: ["gifted"] });
  await seedClassroom({ name: "ششم", grade: 6, yearStart: 1404 });
  await seedClassroom({ name: "تازه", grade: 1, yearStart: 1405 });
  open();
  await expect.element(card("تازه").getByRole("radio", { name: "فعلاً دست نزن" })).toBeChecked();
  await press("ادامه");

  await expect.element(page.getByRole("textbox", { name: "نام کلاس تازه" })).toHaveValue("پنجم الف");
  await page.getByRole("checkbox", { name: `${students[0]?.lastName}، ${students[0]?.firstName}` }).click();
  await expect.element(page.getByText("(۲ از ۳)")).toBeVisible();
  await page.getByRole("checkbox", { name: /نیاز ویژه/ }).click();
  // Deleted in another tab meanwhile.
  await repositories.student.softDelete(students[1]?.id ?? "");
  await press("مرور");
  await expect
    .element(
      page.getByText(
        "چهارم الف (۱۴۰۴-۱۴۰۵) بایگانی می‌شود ← کلاس تازه‌ی «پنجم الف»، پایه‌ی پنجم، ۱۴۰۵-۱۴۰۶ با ۱ دانش‌آموز",
      ),
    )
    .toBeVisible();

  const refuse = vi.spyOn(db.students, "bulkAdd").mockRejectedValueOnce(new Error("full"));
  await press("شروع سال ۱۴۰۵-۱۴۰۶");
  await expect.element(page.getByRole("alert")).toHaveTextContent("هیچ چیزی عوض نشد");
  expect(await repositories.classroom.getAll()).toHaveLength(3);
  refuse.mockRestore();
  await press("شروع سال ۱۴۰۵-۱۴۰۶");
  await expect.element(page.getByText("سال تازه شروع شد")).toBeVisible();
  await expect.element(page.getByText("«پنجم الف» — پایه‌ی پنجم، ۱۴۰۵-۱۴۰۶")).toBeVisible();

  const classrooms = await repositories.classroom.getAll();
  expect(
    classrooms
      .filter(({ archivedAt }) => archivedAt)
      .map(({ name }) => name)
      .sort(),
  ).toEqual(["ششم", "چهارم الف"]);
  const next = classrooms.find(({ name }) => name === "پنجم الف");
  expect(await repositories.student.getByClassroomId(next?.id ?? "")).toMatchObject([
    { personId: students[2]?.personId, specialNeeds: ["gifted"] },
  ]);
});

test("a name that she has written stays when she taps what was chosen for the class again", async () => {
  await seedSubjects(5);
  await seedClassroom({ name: "چهارم الف", grade: 4, yearStart: 1404 });
  open();
  await press("ادامه");
  await page.getByRole("textbox", { name: "نام کلاس تازه" }).fill("پنجم مهر");
  await press("برگشت");
  await choose("ارتقا به پنجم");
  await press("ادامه");
  await expect.element(page.getByRole("textbox", { name: "نام کلاس تازه" })).toHaveValue("پنجم مهر");
});

test("a class that moves into grade 10 needs a branch and the teacher's subjects", async () => {
  await seedSubjects(10);
  // The branch is left over from a grade that was corrected.
  await seedClassroom({ name: "نهم", grade: 9, yearStart: 1404, branch: "exp" });
  open();
  await choose("ارتقا به دهم");
  await press("ادامه");
  await expect.element(page.getByText("رشته‌ی کلاس تازه را انتخاب کن")).toBeVisible();
  await choose("علوم تجربی");
  await expect.element(page.getByText("دست‌کم یک درس از «درس‌های من» را انتخاب کن")).toBeVisible();
  await page.getByRole("button", { name: /^ریاضی .* ساعت/ }).click();
  await press("مرور");
  await press("برگشت");
  await press("برگشت");
  await choose("فقط بایگانی");
  await press("ادامه");
  await expect.element(page.getByText("نهم (۱۴۰۴-۱۴۰۵) بایگانی می‌شود", { exact: true })).toBeVisible();
});

test("what a new class still lacks is said with its name", async () => {
  await seedSubjects(5);
  await seedClassroom({ name: "چهارم الف", grade: 4, yearStart: 1404 });
  await seedClassroom({ name: "چهارم ب", grade: 4, yearStart: 1404 });
  open();
  await press("ادامه");
  await card("چهارم ب").getByRole("textbox", { name: "نام کلاس تازه" }).fill("");
  await expect.element(page.getByText("«چهارم ب»: نام کلاس تازه را بنویس")).toBeVisible();
});

test("where a school leads the classes it begins the year, too", async () => {
  await seedClassroom({ name: "شاهد", schoolLink: SCHOOL_LINK });
  open();
  await expect.element(page.getByRole("heading", { name: "سال تازه را مدرسه می‌زند" })).toBeVisible();
  await expect.element(page.getByText(/^«شاهد» از طرف مدرسه است/)).toBeVisible();
});

test("students who can't be read are no empty class", async () => {
  await seedClassroom();
  const read = vi.spyOn(repositories.student, "getByClassroomId").mockRejectedValue(new Error("gone"));
  open();
  await expect.element(page.getByRole("alert")).toHaveTextContent("خطا در بارگذاری اطلاعات");
  read.mockRestore();
});

test("the address of the end runs nothing", async () => {
  await seedClassroom({ name: "پنجم الف", yearStart: 1405 });
  open("/new-year/?done=1");
  await expect.element(page.getByText("«پنجم الف» — پایه‌ی پنجم، ۱۴۰۵-۱۴۰۶")).toBeVisible();
  expect(await repositories.classroom.getAll()).toHaveLength(1);
});
