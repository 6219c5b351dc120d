import { expect, test } from "./journey";
import { newPhoneNumber, press, setUpThirdGrade, signIn } from "./wizard";

// As for every teacher, the browser keeps the pages that were left, and "Back" shows them as they were.
test.use({
  launchOptions: async ({ launchOptions }, use) =>
    use({ ...launchOptions, ignoreDefaultArgs: ["--disable-back-forward-cache"] }),
});

test("whoever leaves a device finds everything again under her number, until she deletes the account", async ({
  connection,
  page,
  server,
}) => {
  const number = newPhoneNumber();
  const register = page.getByRole("button", { name: "ثبت حضور و غیاب" });
  await page.goto("/");
  await setUpThirdGrade(page, [["مریم", "نادری"]], () => signIn(page, server, number));
  await press(page, "شروع استفاده از دورویک معلم");
  await expect.poll(() => connection.calls).toContain("POST /api/v1/sync/initial-done");

  // What she did without a network is sent first.
  connection.fail("silent", "/api/v1/sync/push");
  await page.goto("/attendance/today");
  await press(page, "ثبت حضور و غیاب");
  await expect(register).toHaveCount(0);
  await page.goto("/settings");
  connection.recover();
  await press(page, "خروج از حساب");
  const sheet = page.getByRole("dialog");
  await sheet.getByRole("button", { name: "خروج از حساب" }).click();
  await page.waitForURL("/onboarding");
  const isBack = page.waitForEvent("framenavigated");
  await page.evaluate(() => void setTimeout(() => history.back()));
  await isBack;
  await page.waitForURL("/onboarding");

  await press(page, "شروع راه‌اندازی");
  await signIn(page, server, number);
  await page.waitForURL("/home");
  await page.goto("/attendance/today");
  await expect(page.getByRole("main").getByText("مریم نادری")).toBeVisible();
  await expect(register).toHaveCount(0);

  await page.goto("/settings");
  await page.getByRole("tab", { name: "داده‌های من" }).click();
  await press(page, "حذف حساب و همه‌ی اطلاعات");
  await expect(page.getByText("• اتصال شماره موبایل")).toBeVisible();
  await page.getByRole("textbox", { name: "برای تأیید، واژه‌ی «حذف» را بنویس:" }).fill("حذف");
  await press(page, "حذف کن");
  await page.waitForURL("/onboarding");

  // Under the same number there is nothing any more.
  await press(page, "شروع راه‌اندازی");
  await signIn(page, server, number);
  await expect(page.getByRole("textbox", { name: "نام و نام خانوادگی" })).toBeVisible();
});
