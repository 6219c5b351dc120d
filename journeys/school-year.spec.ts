import { expect, test } from "./journey";
import { choose, press } from "./wizard";

test("a class deleted by mistake is back with a tap, and its pupils move into the next grade", async ({
  page,
  seeder,
}) => {
  await seeder.evaluate(async ({ seedClassroom, seedStudents, seedSubjects, seedAttendance }) => {
    await seedSubjects(5);
    const classroom = await seedClassroom({ name: "چهارم الف", grade: 4, yearStart: 1404 });
    await seedAttendance(await seedStudents(classroom, 3), ["2026-05-09"]);
  });
  await page.goto("/settings");
  await press(page, "حذف کلاس");
  const dialog = page.getByRole("dialog");
  await dialog.getByRole("textbox").fill("چهارم الف");
  await dialog.getByRole("button", { name: "حذف کلاس" }).click();
  await page.getByRole("button", { name: /کلاس‌های حذف‌شده/ }).click();
  await press(page, "برگرداندن");
  await expect(page.getByRole("heading", { name: "اطلاعات کلاس" })).toBeVisible();

  await page.getByRole("link", { name: "شروع سال تحصیلی تازه" }).click();
  await choose(page, "ارتقا به پنجم");
  await press(page, "ادامه");
  await press(page, "مرور");
  await page.getByRole("button", { name: /^شروع سال/ }).click();
  await expect(page.getByText("«پنجم الف» — پایه‌ی پنجم، ۱۴۰۵-۱۴۰۶")).toBeVisible();
  await page.getByRole("link", { name: "برو به خانه" }).click();
  await expect(page.getByText("پنجم الف").first()).toBeVisible();

  // Last year's class can still be read.
  await page.goto("/settings");
  await press(page, "سال‌های قبل (۱)");
  await page.getByRole("button", { name: /^چهارم الف/ }).click();
  await page.goto("/attendance/today?date=2026-05-09");
  await expect(page.getByText("احمدی").first()).toBeVisible();
});
