import { expect, test } from "vitest";
import { page } from "vitest/browser";
import { Router } from "wouter";
import { memoryLocation } from "wouter/memory-location";
import { studentService } from "@/roster/student-service";
import { db } from "@/store/core/db";
import { refreshArchiveLock, setReadOnlyMode } from "@/store/core/write-guards";
import { freshDatabase } from "@/testing/database";
import { replaceProperty } from "@/testing/fake-browser";
import { render } from "@/testing/render";
import { SCHOOL_LINK } from "@/testing/school-link";
import { seedClassroom, seedStudents } from "@/testing/seed";
import { until } from "@/testing/until";
import { EditStudentPage } from "./edit-student-page";
import { NewStudentPage } from "./new-student-page";

freshDatabase();

const field = (name: string) => page.getByRole("textbox", { name, exact: true });
const press = (name: string) => page.getByRole("button", { name, exact: true }).click();
const question = page.getByRole("dialog", { name: "نام تکراری" });

function open(path: string) {
  // The page before this one belongs to the test runner.
  replaceProperty(window, "navigation", () => ({ canGoBack: false }));
  const [, searchPath = ""] = path.split("?");
  const location = memoryLocation({ path: path.replace(/\?.*/, ""), searchPath, record: true });
  render(
    <Router hook={location.hook} searchHook={location.searchHook}>
      {path.startsWith("/students") ? <NewStudentPage /> : <EditStudentPage />}
    </Router>,
  );
  return location.history;
}

async function fillNames(firstName: string, lastName: string) {
  await field("نام").fill(firstName);
  await field("نام خانوادگی").fill(lastName);
}

const namesIn = async (classroomId: string) =>
  (await studentService.getStudents(classroomId)).map(
    (student) => `${student.firstName} ${student.lastName}`,
  );

test("a namesake, typed on another keyboard, is asked about before it is added once", async () => {
  const classroom = await seedClassroom();
  await seedStudents(classroom, 1, { firstName: "علی", lastName: "کریمی" });
  const history = open("/students/new");
  await fillNames(" علي", "كريمي");
  await press("افزودن دانش‌آموز");
  await expect.element(question).toBeVisible();
  await press("انصراف");
  await expect.element(question).not.toBeInTheDocument();
  await expect.element(field("نام خانوادگی")).toHaveValue("كريمي");
  expect(await namesIn(classroom.id)).toHaveLength(1);

  await press("افزودن دانش‌آموز");
  await press("ثبت به هر حال");
  await until(() => expect(history).toEqual(["/students"]));
  expect(await namesIn(classroom.id)).toHaveLength(2);
});

test("two quick presses add one student", async () => {
  const classroom = await seedClassroom();
  const history = open("/students/new");
  await fillNames("زهرا", "محمدی");
  const form = document.querySelector("form");
  form?.requestSubmit();
  form?.requestSubmit();
  await until(() => expect(history).toEqual(["/students"]));
  expect(await namesIn(classroom.id)).toEqual(["زهرا محمدی"]);
});

test.each([
  ["no classroom", async () => {}, "کلاس فعال یافت نشد"],
  [
    "a withdrawn account",
    async () => {
      await seedClassroom();
      setReadOnlyMode(db.name, true);
    },
    "فقط‌خواندنی: نوشتن در «students» بسته است",
  ],
  [
    "a classroom of an earlier year",
    async () => {
      await seedClassroom({ archivedAt: "2026-07-01T06:00:00.000Z" });
      await refreshArchiveLock(db);
    },
    "کلاس بایگانی است و فقط‌خواندنی: نوشتن در «students» بسته است",
  ],
])("with %s the form says why nothing was saved, and keeps what was typed", async (_, prepare, message) => {
  await prepare();
  open("/students/new");
  await fillNames("زهرا", "محمدی");
  await press("افزودن دانش‌آموز");
  await expect.element(page.getByRole("alert")).toHaveTextContent(message);
  await expect.element(page.getByRole("alert")).toBeInViewport();
  await expect.element(field("نام")).toHaveValue("زهرا");
  expect(await db.students.count()).toBe(0);
});

test("an edit asks about classmates of the student's own classroom, and keeps what the school holds", async () => {
  const classroom = await seedClassroom({ schoolLink: SCHOOL_LINK });
  const [student] = await seedStudents(classroom, 1, {
    firstName: "آ",
    lastName: "محمدی",
    parentPhone: "09121234567",
    parentPhoneOwner: "mother",
    schoolLink: { organizationId: SCHOOL_LINK.organizationId, orgStudentId: "1", fromSchool: ["name"] },
  });
  const elsewhere = await seedClassroom({ name: "ششم" });
  await seedStudents(elsewhere, 1, { firstName: "آ", lastName: "محمدی" });

  const history = open(`/student/edit?id=${student?.id}`);
  await expect.element(field("نام")).toHaveAttribute("readonly");
  await field("شماره‌ی اصلی").fill("09350000000");
  await press("ذخیره تغییرات");
  await until(() => expect(history).toEqual([`/student?id=${student?.id}`]));
  expect(await db.students.get(student?.id ?? "")).toMatchObject({
    firstName: "آ",
    parentPhone: "09350000000",
    parentPhoneOwner: "mother",
  });
});

test("what another tab has stored meanwhile stays, except where this one changed the same", async () => {
  const [student] = await seedStudents(await seedClassroom(), 1, {
    firstName: "زهرا",
    lastName: "محمدی",
    parentName: "حسن",
    parentPhone: "09121234567",
    familyStatus: { parentsStatus: "divorced" },
  });
  const id = student?.id ?? "";
  const history = open(`/student/edit?id=${id}`);
  await field("نام خانوادگی").fill("کریمی");
  await field("شماره‌ی اصلی").fill("09350000000");
  await studentService.updateStudent(id, {
    firstName: "زهره",
    lastName: "احمدی",
    parentName: undefined,
    parentPhone: "09121234567",
    parentPhoneOwner: "mother",
    birthdate: "2015-05-05",
    familyStatus: { parentsStatus: "together" },
  });
  await press("ذخیره تغییرات");
  await until(() => expect(history).toEqual([`/student?id=${id}`]));
  const stored = await db.students.get(id);
  expect(stored).toMatchObject({
    firstName: "زهره",
    lastName: "کریمی",
    parentPhone: "09350000000",
    parentPhoneOwner: "father",
    birthdate: "2015-05-05",
    familyStatus: { parentsStatus: "together" },
  });
  expect(stored?.parentName).toBeUndefined();
});

test("a student whose fields are null, as an old file may have them, can be edited", async () => {
  const [student] = await seedStudents(await seedClassroom(), 1, { firstName: "زهرا", lastName: "محمدی" });
  const id = student?.id ?? "";
  await db.students.update(id, { familyStatus: null, extraPhones: null } as object);
  const history = open(`/student/edit?id=${id}`);
  await field("نام خانوادگی").fill("کریمی");
  await press("ذخیره تغییرات");
  await until(() => expect(history).toEqual([`/student?id=${id}`]));
  expect(await db.students.get(id)).toMatchObject({ firstName: "زهرا", lastName: "کریمی" });
});

test("an edit refused after the question leaves the question open with its reason", async () => {
  const classroom = await seedClassroom();
  const [student] = await seedStudents(classroom, 2, { firstName: "زهرا", lastName: "محمدی" });
  open(`/student/edit?id=${student?.id}`);
  await press("ذخیره تغییرات");
  await expect
    .element(question)
    .toHaveTextContent("دانش‌آموز دیگری با نام «زهرا محمدی» در این کلاس ثبت شده است.");
  setReadOnlyMode(db.name, true);
  await press("ثبت به هر حال");
  await expect.element(question.getByRole("alert")).toHaveTextContent("فقط‌خواندنی");
  setReadOnlyMode(db.name, false);
  await press("ثبت به هر حال");
  await expect.element(question).not.toBeInTheDocument();
});

test("a student who is gone has no form", async () => {
  const classroom = await seedClassroom();
  const [student] = await seedStudents(classroom, 1, { deletedAt: "2026-11-01T06:00:00.000Z" } as object);
  open(`/student/edit?id=${student?.id}`);
  await expect.element(page.getByRole("alert")).toHaveTextContent("دانش‌آموز یافت نشد");
  await expect.element(page.getByRole("textbox")).not.toBeInTheDocument();
});
