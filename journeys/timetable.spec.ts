import type { Page } from "@playwright/test";
import { expect, test } from "./journey";
import { untilShellIsKept } from "./kept-shell";

test.use({ serviceWorkers: "allow" });

const press = (page: Page, name: string | RegExp) => page.getByRole("button", { name }).click();

test("a suggested week, made to alternate with one lesson changed, outlives the page and the network", async ({
  page,
  context,
  connection,
  seeder,
}) => {
  await seeder.evaluate(({ seedClassroom }) => seedClassroom({ grade: 2, name: "دوم الف" }));
  await page.goto("/schedule");
  await page.getByRole("link", { name: "تنظیم برنامه هفتگی" }).click();
  await press(page, "برنامه‌ی پیشنهادی دورویک");
  await press(page, "گذاشتن برنامه");

  await page.getByRole("link", { name: "ویرایش" }).click();
  await page.getByRole("switch", { name: "برنامه‌ی من هفته‌درمیان است" }).click();
  await press(page, "هفته‌ی زوج (۲۴ زنگ)");
  await press(page, /^شنبه، زنگ ۱: قرآن/);
  await press(page, /^هنر/);
  await expect(page.getByRole("button", { name: "شنبه، زنگ ۱: هنر" })).toBeVisible();
  await press(page, "ذخیره برنامه");

  const changed = (shown: Page) => shown.getByRole("listitem").filter({ hasText: "قرآن / هنر" });
  await expect(changed(page)).toBeVisible();
  await untilShellIsKept(page);

  await page.close();
  connection.fail("refuse", "/");
  const next = await context.newPage();
  await next.goto("/schedule");
  await expect(changed(next)).toBeVisible();
});
