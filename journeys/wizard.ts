import type { Page } from "@playwright/test";

/** Presses a button by its words. */
export function press(page: Page, name: string): Promise<void> {
  return page.getByRole("button", { name, exact: true }).click();
}

/** From the welcome, which is open, to the summary of a third-grade class, with the suggested timetable. */
export async function setUpThirdGrade(
  page: Page,
  students: readonly (readonly [string, string])[] = [],
  passAccountStep = () => press(page, "فعلاً بدون حساب ادامه می‌دهم"),
) {
  await press(page, "شروع راه‌اندازی");
  await passAccountStep();
  await page.getByRole("textbox", { name: "نام و نام خانوادگی" }).fill("سارا کریمی");
  await press(page, "خانم");
  await press(page, "ادامه");
  await page.getByRole("textbox", { name: "نام کلاس" }).fill("مهربانی");
  await press(page, "سوم");
  await press(page, "ادامه");
  await page.getByRole("heading", { name: "برنامه هفتگی تنظیم شد" }).waitFor();
  await press(page, "ادامه");
  for (const [firstName, lastName] of students) {
    await page.getByRole("textbox", { name: "نام", exact: true }).fill(firstName);
    await page.getByRole("textbox", { name: "نام خانوادگی" }).fill(lastName);
    await page.keyboard.press("Enter");
    await page.getByRole("button", { name: `حذف ${firstName} ${lastName}` }).waitFor();
  }
  await press(page, "ادامه");
}
