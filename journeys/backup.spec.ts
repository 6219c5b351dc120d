import type { Page } from "@playwright/test";
import type { Connection } from "./connection";
import { expect, test } from "./journey";
import { openScript, type Seeder } from "./seeder";
import { newPhoneNumber, press, setUpThirdGrade, signIn } from "./wizard";

// What still slides to its place can't be pressed.
test.use({ contextOptions: { reducedMotion: "reduce" } });

async function openData(page: Page) {
  await page.goto("/settings");
  await page.getByRole("tab", { name: "داده‌های من" }).click();
}

/** Without an account, the offer of one floats above the page's end, and the pointer may meet it. */
const pressByKey = (page: Page, name: string) => page.getByRole("button", { name }).press("Enter");

/** Waits until the server has heard what the action leads to. */
async function untilCalled({ calls }: Connection, path: string, action: () => Promise<void>) {
  const count = () => calls.filter((call) => call.endsWith(path)).length;
  const before = count();
  await action();
  await expect.poll(count).toBeGreaterThan(before);
}

test("a teacher without an account has everything back on a new phone, from a file that she has saved", async ({
  page,
  seeder,
  browser,
  baseURL,
  seederScript,
}) => {
  await seeder.evaluate(async ({ seedClassroom, seedStudents }) => {
    await seedStudents(await seedClassroom(), 1, {
      firstName: "پریسا",
      lastName: "گلستانی",
    });
  });
  await openData(page);
  const [download] = await Promise.all([
    page.waitForEvent("download"),
    pressByKey(page, "دانلود فایل پشتیبان"),
  ]);

  const newPhone = await browser.newContext({ baseURL, reducedMotion: "reduce" });
  const newPage = await newPhone.newPage();
  const itsSeeder = await openScript<Seeder>(newPhone, seederScript);
  await itsSeeder.evaluate(({ seedClassroom }) => seedClassroom({ name: "کلاس تازه" }));
  await openData(newPage);
  await newPage.locator("input[type=file]").setInputFiles(await download.path());
  await Promise.all([newPage.waitForEvent("load"), pressByKey(newPage, "بازیابی کن")]);
  await newPage.goto("/students");
  await expect(newPage.getByText("پریسا گلستانی")).toBeVisible();
  await newPhone.close();
});

test("the server's backup undoes a mistake, on the teacher's other device too", async ({
  browser,
  connection,
  page: phone,
  server,
}) => {
  const status = (page: Page) => page.getByRole("main").getByRole("button", { name: /(حاضر|غایب|تأخیر)$/ });
  const number = newPhoneNumber();
  await phone.goto("/");
  await setUpThirdGrade(phone, [["مریم", "نادری"]], () => signIn(phone, server, number));
  await press(phone, "شروع استفاده از دورویک معلم");
  await phone.waitForURL("/home");
  await phone.goto("/attendance/today");
  await untilCalled(connection, "/sync/push", () => press(phone, "ثبت حضور و غیاب"));
  await openData(phone);
  await press(phone, "نمایش پشتیبان ابری");
  await press(phone, "پشتیبان‌گیری");
  await expect(phone.getByText("پشتیبان ذخیره شد")).toBeVisible();

  await phone.goto("/attendance/today");
  await untilCalled(connection, "/sync/push", () => status(phone).click());
  const computer = await (await browser.newContext({ baseURL: server.address })).newPage();
  // It would make a backup of its own, with the mistake in it.
  await computer.route("**/backup/**", (route) => route.abort());
  await computer.goto("/");
  await press(computer, "شروع راه‌اندازی");
  await signIn(computer, server, number);
  await computer.waitForURL("/home");
  await computer.goto("/attendance/today");
  await expect(status(computer)).toHaveText("غایب");

  await openData(phone);
  await press(phone, "نمایش پشتیبان ابری");
  await press(phone, "بازیابی");
  await phone.getByRole("button", { name: "۱ دانش‌آموز" }).first().click();
  await untilCalled(connection, "/sync/initial-done", () => press(phone, "بازیابی کن"));
  await phone.goto("/attendance/today");
  await expect(status(phone)).toHaveText("حاضر");
  await computer.reload();
  await expect(status(computer)).toHaveText("حاضر");
});
