import type { Page } from "@playwright/test";
import { Connection } from "./connection";
import { expect, test } from "./journey";
import { askForCode, enterCode, newPhoneNumber, press, setUpThirdGrade, signIn } from "./wizard";

const student = (page: Page, name: string) => page.getByRole("main").getByText(name);
const sheet = (page: Page, name: string) => page.getByRole("dialog", { name });

test("a phone with records of its own joins the account, and a lost one is signed out from there and comes back", async ({
  browser,
  connection,
  page: old,
  server,
}) => {
  const number = newPhoneNumber();
  await old.goto("/");
  await setUpThirdGrade(old, [["مریم", "نادری"]], () => signIn(old, server, number));
  await press(old, "شروع استفاده از دورویک معلم");
  await expect.poll(() => connection.calls).toContain("POST /api/v1/sync/initial-done");

  // The other phone has been in use without an account.
  const line = await Connection.open(server.address);
  line.renew();
  const context = await browser.newContext({ baseURL: line.address, viewport: { width: 390, height: 844 } });
  const phone = await context.newPage();
  await phone.goto("/");
  await setUpThirdGrade(phone, [["رضا", "موسوی"]]);
  await press(phone, "شروع استفاده از دورویک معلم");
  await phone.waitForURL("/home");
  await phone.goto("/settings");
  await press(phone, "اتصال شماره");
  await askForCode(phone, number);
  await enterCode(phone, server, number);

  // She looks at the question, and decides later, from the settings.
  const choice = sheet(phone, "اطلاعات این گوشی و اطلاعات حسابت");
  await expect(choice.getByText("۱ کلاس، ۱ دانش‌آموز")).toHaveCount(2);
  await press(phone, "بعداً");
  await phone.goto("/settings");
  await press(phone, "بعداً");
  await phone.getByRole("tab", { name: "داده‌های من" }).click();
  await press(phone, "تصمیم درباره‌ی اطلاعات این گوشی و حساب");
  await press(phone, "فقط اطلاعات حساب");
  const download = phone.waitForEvent("download");
  await press(phone, "ذخیره‌ی فایل و جایگزینی");
  expect((await download).suggestedFilename()).toMatch(/^dorvik-before-account-data-/);
  await press(phone, "بله، فایل ذخیره شد");
  await expect(phone.getByText("اطلاعات حسابت در حال آمدن است")).toBeVisible();
  await press(phone, "باشه");
  await phone.goto("/students");
  await expect(student(phone, "مریم نادری")).toBeVisible();
  await expect(student(phone, "رضا موسوی")).toHaveCount(0);

  // The old phone is lost, and found again.
  await phone.goto("/settings");
  await press(phone, "دستگاه‌های من");
  await press(phone, "حذف دستگاه");
  await expect(phone.getByRole("button", { name: "حذف دستگاه" })).toHaveCount(0);
  await old.reload();
  await press(old, "ورود دوباره");
  await press(old, "ورود دوباره با شماره");
  await enterCode(old, server, number);
  await expect(old.getByText("ورود انجام شد؛ همگام‌سازی ادامه پیدا می‌کند.")).toBeVisible();
  await press(old, "باشه");
  await expect(old.getByRole("alert")).toHaveCount(0);
  line.close();
});

test("whoever takes her records off the server may only read them, until she brings them back", async ({
  connection,
  page,
  server,
}) => {
  const number = newPhoneNumber();
  await page.goto("/");
  await setUpThirdGrade(page, [["مریم", "نادری"]], () => signIn(page, server, number));
  await press(page, "شروع استفاده از دورویک معلم");
  await expect.poll(() => connection.calls).toContain("POST /api/v1/sync/initial-done");

  await page.goto("/settings");
  await page.getByRole("tab", { name: "داده‌های من" }).click();
  await press(page, "پس گرفتن نگهداری روی سرور");
  await press(page, "پس می‌گیرم");
  await expect(
    page.getByText(/^انجام شد\. این گوشی فقط‌خواندنی است و نسخه‌ی سرور تا .* پاک می‌شود\.$/),
  ).toBeVisible();
  await press(page, "باشه");

  await page.goto("/attendance/today");
  await expect(page.getByText(/^فقط‌خواندنی —/)).toBeVisible();
  await press(page, "ثبت حضور و غیاب");
  const refusal = sheet(page, "این گوشی فقط‌خواندنی است");
  await refusal.getByRole("button", { name: "بازگشت" }).click();
  await sheet(page, "بازگشت به نگهداری روی سرور")
    .getByRole("button", { name: "بازگشت", exact: true })
    .click();
  await expect(page.getByText("انجام شد. ثبت و ویرایش دوباره باز است.")).toBeVisible();
  await press(page, "باشه");
  await expect(page.getByText(/^فقط‌خواندنی —/)).toHaveCount(0);
  await press(page, "ثبت حضور و غیاب");
  await page.reload();
  await expect(page.getByRole("button", { name: "ثبت حضور و غیاب" })).toHaveCount(0);
});
