import type { Page } from "@playwright/test";
import { expect, test } from "./journey";
import { openScript, type Seeder } from "./seeder";

// What still slides to its place can't be pressed.
test.use({ contextOptions: { reducedMotion: "reduce" } });

async function openData(page: Page) {
  await page.goto("/settings");
  await page.getByRole("tab", { name: "داده‌های من" }).click();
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
    page.getByRole("button", { name: "دانلود فایل پشتیبان" }).click(),
  ]);

  const newPhone = await browser.newContext({ baseURL, reducedMotion: "reduce" });
  const newPage = await newPhone.newPage();
  const itsSeeder = await openScript<Seeder>(newPhone, seederScript);
  await itsSeeder.evaluate(({ seedClassroom }) => seedClassroom({ name: "کلاس تازه" }));
  await openData(newPage);
  await newPage.locator("input[type=file]").setInputFiles(await download.path());
  await Promise.all([
    newPage.waitForEvent("load"),
    newPage.getByRole("button", { name: "بازیابی کن" }).click(),
  ]);
  await newPage.goto("/students");
  await expect(newPage.getByText("پریسا گلستانی")).toBeVisible();
  await newPhone.close();
});

test("the server's backup undoes a mistake", async ({ page, seeder }) => {
  const classroom = await seeder.evaluate(async ({ seedClassroom, seedStudents }) => {
    const classroom = await seedClassroom();
    await seedStudents(classroom, 1, { firstName: "پریسا", lastName: "گلستانی" });
    return classroom;
  });
  await openData(page);
  await page.getByRole("button", { name: "پشتیبان‌گیری", exact: true }).click();
  await expect(page.getByText("پشتیبان ذخیره شد")).toBeVisible();
  await seeder.evaluate(
    ({ seedStudents }, classroom) => seedStudents(classroom, 5, { lastName: "از کلاس دیگر" }),
    classroom,
  );

  await page.getByRole("button", { name: "بازیابی", exact: true }).click();
  await page.getByRole("button", { name: "۱ دانش‌آموز" }).click();
  await Promise.all([page.waitForEvent("load"), page.getByRole("button", { name: "بازیابی کن" }).click()]);
  await page.goto("/students");
  await expect(page.getByText("پریسا گلستانی")).toBeVisible();
  await expect(page.getByText("از کلاس دیگر")).toHaveCount(0);
});
