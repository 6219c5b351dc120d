import { expect, test, vi } from "vitest";
import { page } from "vitest/browser";
import { repositories } from "@/store/repositories/repositories";
import { freshDatabase } from "@/testing/database";
import { render } from "@/testing/render";
import { seedClassroom } from "@/testing/seed";
import { SettingsPage } from "./settings-page";

freshDatabase();
/** The classroom's section further down has buttons of the same names. */
const button = (name: string) => page.getByRole("button", { name, exact: true }).first();
const name = page.getByLabelText("نام و نام خانوادگی");

test("a name and a gender are corrected once both are right", async () => {
  await repositories.appSettings.ensureSettings();
  await repositories.teacher.create({ fullName: "رضا کریمی", sex: "male" });
  render(<SettingsPage />);
  await expect.element(page.getByText("جنسیت را هنوز انتخاب نکرده‌ای")).toBeVisible();
  await button("ویرایش").click();
  await name.fill("رض");
  await button("ذخیره").click();
  await expect.element(page.getByText("نام باید حداقل ۳ کاراکتر باشد")).toBeVisible();
  await expect.element(page.getByText("جنسیت را انتخاب کن")).toBeVisible();
  await name.fill("ر".repeat(101));
  await expect.element(page.getByText("نام نباید بیشتر از ۱۰۰ کاراکتر باشد")).toBeVisible();

  await name.fill("رضا امینی");
  await page.getByRole("radio", { name: "آقا" }).click();
  await button("ذخیره").click();
  await expect.element(page.getByRole("status")).toHaveTextContent("اطلاعات معلم ذخیره شد");
  await expect.element(page.getByText("رضا امینی")).toBeVisible();
  expect(await repositories.teacher.getCurrent()).toMatchObject({ sex: "male", sexConfirmed: true });
});

test("the form starts from what is stored then, and after a refused save from what she typed", async () => {
  await seedClassroom({ grade: 8 });
  await repositories.teacher.create({ fullName: "سارا کریمی", sex: "female" });
  render(<SettingsPage />);
  await expect.element(page.getByRole("heading", { name: "اطلاعات دبیر" })).toBeVisible();
  await repositories.teacher.patch({ fullName: "از گوشی دیگر" });
  await expect.element(page.getByText("از گوشی دیگر")).toBeVisible();
  await button("ویرایش").click();
  await expect.element(name).toHaveValue("از گوشی دیگر");

  const refuse = vi.spyOn(repositories.teacher, "patch").mockRejectedValueOnce(new Error("full"));
  await name.fill("سارا امینی");
  await button("ذخیره").click();
  await expect.element(page.getByRole("alert")).toHaveTextContent("خطا در ذخیره اطلاعات معلم");
  refuse.mockRestore();
  await expect.element(page.getByText("از گوشی دیگر")).toBeVisible();
  await button("ویرایش").click();
  await expect.element(name).toHaveValue("سارا امینی");
  await button("انصراف").click();
  await button("ویرایش").click();
  await expect.element(name).toHaveValue("از گوشی دیگر");
});

test("a form that stood open leaves the name that another device has corrected", async () => {
  await repositories.appSettings.ensureSettings();
  await repositories.teacher.create({ fullName: "سارا کریمی", sex: "female", sexConfirmed: true });
  render(<SettingsPage />);
  await button("ویرایش").click();
  await expect.element(name).toHaveFocus();
  await repositories.teacher.patch({ fullName: "سارا امینی" });
  await page.getByRole("radio", { name: "آقا" }).click();
  await button("ذخیره").click();
  await expect.element(page.getByRole("status")).toHaveTextContent("اطلاعات معلم ذخیره شد");
  expect(await repositories.teacher.getCurrent()).toMatchObject({ fullName: "سارا امینی", sex: "male" });
  await expect.element(button("ویرایش")).toHaveFocus();
});
