import { expect, test, vi } from "vitest";
import { page } from "vitest/browser";
import { getPendingWork } from "@/shell/classroom/pending-work";
import type { Classroom } from "@/store/core/records";
import { freshDatabase } from "@/testing/database";
import { render } from "@/testing/render";
import { SCHOOL_LINK } from "@/testing/school-link";
import { seedAttendance, seedClassroom, seedStudents, seedSubjects } from "@/testing/seed";
import { ClassroomInfoSection } from "./classroom-info-section";
import { classroomHasHistory } from "./classroom-rows";
import { gradeChangeCheck } from "./grade-change";

vi.mock("./classroom-rows", { spy: true });
freshDatabase();
const button = (name: string) => page.getByRole("button", { name, exact: true });
const panel = page.getByRole("alert", { name: "تأیید تغییر پایه" });

function show(classroom: Classroom) {
  const onSave = vi.fn(async (_values: object, _opened: object) => true);
  const section = (shown: Classroom) => (
    <ClassroomInfoSection classroom={shown} isSaving={false} onSave={onSave} />
  );
  const { rerender } = render(section(classroom));
  return { onSave, change: (fields: Partial<Classroom>) => rerender(section({ ...classroom, ...fields })) };
}

test.each([
  [3, 4, false, "none"],
  [6, 7, false, "confirm"],
  [9, 8, false, "confirm"],
  [3, 4, true, "newYear"],
  [8, 8, true, "none"],
] as const)("from grade %i to %i, with history: %s, it asks «%s»", (from, to, hasHistory, check) => {
  expect(gradeChangeCheck(from, to, hasHistory)).toBe(check);
});

test("another grade of a class with history leads to the new year, or is saved after a second word", async () => {
  for (const grade of [5, 6]) await seedSubjects(grade);
  const classroom = await seedClassroom({ mySubjectIds: ["subj_g5_1"], yearStart: 1405 });
  await seedAttendance(await seedStudents(classroom, 1), ["2026-11-08"]);
  const { onSave } = show(classroom);
  await button("ویرایش").click();
  expect(getPendingWork()).toMatchObject([{ label: "ویرایش اطلاعات کلاس" }]);
  await button("ششم").click();
  await button("ذخیره").click();
  await expect
    .element(panel.getByRole("link", { name: "شروع سال تازه" }))
    .toHaveAttribute("href", "/new-year");
  await panel.getByRole("button", { name: "انصراف" }).click();
  await expect.element(button("ششم")).toHaveAttribute("aria-pressed", "true");
  await button("ذخیره").click();
  await button("با این حال پایه را عوض کن").click();
  expect(onSave).toHaveBeenCalledExactlyOnceWith(
    expect.objectContaining({ grade: 6, academicYear: "۱۴۰۵-۱۴۰۶", mySubjectIds: [] }),
    expect.objectContaining({ grade: 5 }),
  );
  expect(getPendingWork()).toEqual([]);
});

test("the closed form leaves her at her class", async () => {
  show(await seedClassroom());
  await button("ویرایش").click();
  await button("انصراف").click();
  await expect.element(button("ویرایش")).toHaveFocus();
});

test("whoever saves before the history is known can still answer", async () => {
  for (const grade of [5, 6]) await seedSubjects(grade);
  const classroom = await seedClassroom();
  let answer = (_hasHistory: boolean) => {};
  vi.mocked(classroomHasHistory).mockReturnValueOnce(
    new Promise((resolve) => {
      answer = resolve;
    }),
  );
  const { onSave } = show(classroom);
  await button("ویرایش").click();
  await button("ششم").click();
  await button("ذخیره").click();
  await expect.element(panel).toBeVisible();
  answer(false);
  await button("با این حال پایه را عوض کن").click();
  expect(onSave).toHaveBeenCalledOnce();
});

test("a wrong name is told, and the form starts from what is stored then, after a refused save from what she typed", async () => {
  const { onSave, change } = show(await seedClassroom({ name: "پنجم" }));
  const name = page.getByRole("textbox", { name: "نام کلاس" });
  change({ name: "از گوشی دیگر" });
  await button("ویرایش").click();
  await expect.element(name).toHaveValue("از گوشی دیگر");
  await name.fill("پ");
  await button("ذخیره").click();
  await expect.element(page.getByText("نام کلاس باید حداقل ۲ کاراکتر باشد")).toBeVisible();
  await name.fill("پ".repeat(101));
  await expect.element(page.getByText("نام نباید بیشتر از ۱۰۰ کاراکتر باشد")).toBeVisible();
  await name.fill("پنجم ب");
  onSave.mockResolvedValueOnce(false);
  await button("ذخیره").click();
  await button("ویرایش").click();
  await expect.element(name).toHaveValue("پنجم ب");
  await button("انصراف").click();
  await button("ویرایش").click();
  await expect.element(name).toHaveValue("از گوشی دیگر");
});

test("a name can be corrected in a form that stood open while another device changed the grade", async () => {
  const { onSave, change } = show(await seedClassroom({ name: "پنجم", grade: 5 }));
  await button("ویرایش").click();
  const name = page.getByRole("textbox", { name: "نام کلاس" });
  await name.fill("پنجم ب");
  change({ name: "ششم", grade: 6 });
  onSave.mockResolvedValueOnce(false);
  await button("ذخیره").click();
  await button("ویرایش").click();
  await expect.element(name).toHaveValue("پنجم ب");
  await button("ذخیره").click();
  expect(onSave).toHaveBeenCalledTimes(2);
  expect(onSave).toHaveBeenLastCalledWith(
    expect.objectContaining({ name: "پنجم ب" }),
    expect.objectContaining({ name: "پنجم", grade: 5 }),
  );
});

test("grade and year of a school's class are the school's", async () => {
  const schoolLink = { ...SCHOOL_LINK, fromSchool: ["gradeYear" as const] };
  show(await seedClassroom({ schoolLink, yearStart: 1405 }));
  await button("ویرایش").click();
  await expect
    .element(page.getByText("پایه‌ی ۵ و سال ۱۴۰۵-۱۴۰۶ از فهرست مدرسه است و اینجا عوض نمی‌شود."))
    .toBeVisible();
  await expect.element(button("ششم")).not.toBeInTheDocument();
  await button("انصراف").click();
  await button("حذف کلاس").click();
  await expect.element(page.getByText(/قطع پیوند چیزی را پاک نمی‌کند/)).toBeVisible();
  await expect.element(page.getByRole("dialog").getByRole("textbox")).not.toBeInTheDocument();
});
