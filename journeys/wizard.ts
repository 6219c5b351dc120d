import { randomInt } from "node:crypto";
import type { Page } from "@playwright/test";
import { type Server, sentCodes } from "./journey";

/** Presses a button by its words. While it is busy it takes no press, though the runner thinks so. */
export function press(page: Page, name: string): Promise<void> {
  return page.getByRole("button", { name, exact: true }).and(page.locator(":not([aria-busy])")).click();
}

/** One of a few, of which one is chosen. */
export function choose(page: Page, name: string): Promise<void> {
  return page.getByRole("radio", { name, exact: true }).check();
}

/** One that no other journey uses. */
export const newPhoneNumber = () => `09${String(randomInt(1_000_000_000)).padStart(9, "0")}`;

/** In the first run, once its sign-in is shown. */
export async function signIn(page: Page, server: Server, number: string) {
  await press(page, "ورود با شماره موبایل");
  await askForCode(page, number);
  await enterCode(page, server, number);
}

export async function askForCode(page: Page, number: string) {
  await page.getByRole("textbox", { name: "شماره موبایلت" }).fill(number);
  await page.getByRole("checkbox").click();
  await press(page, "ارسال کد");
}

export async function enterCode(page: Page, server: Server, number: string) {
  const code = page.getByRole("textbox", { name: "کد تأیید" });
  await code.waitFor();
  await code.fill((await sentCodes(server)).filter((sms) => sms.phone === number).at(-1)?.code ?? "");
  await press(page, "تأیید");
}

type Students = readonly (readonly [string, string])[];

export function setUpThirdGrade(page: Page, students?: Students, passAccountStep?: () => Promise<void>) {
  return setUpClass(page, "سوم", students, passAccountStep);
}

/** From the welcome, which is open, to the summary of a class with the suggested timetable. */
export async function setUpClass(
  page: Page,
  grade: string,
  students: Students = [],
  passAccountStep = () => press(page, "فعلاً بدون حساب ادامه می‌دهم"),
) {
  await press(page, "شروع راه‌اندازی");
  await passAccountStep();
  await page.getByRole("textbox", { name: "نام و نام خانوادگی" }).fill("سارا کریمی");
  await choose(page, "خانم");
  await press(page, "ادامه");
  await page.getByRole("textbox", { name: "نام کلاس" }).fill("مهربانی");
  await press(page, grade);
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
