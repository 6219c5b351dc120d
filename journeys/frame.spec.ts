import type { Page } from "@playwright/test";
import { expect, test } from "./journey";
import { tabTo } from "./keyboard";

const BOTTOM = [
  ["گزارش", "/reports"],
  ["کلاس", "/students"],
  ["برنامه", "/schedule"],
  ["تنظیمات", "/settings"],
  ["خانه", "/home"],
] as const;

const SIDE = [
  ["دانش‌آموزان", "/students"],
  ["برنامه هفتگی", "/schedule"],
  ["گزارش‌ها", "/reports"],
  ["دستیار هوشمند", "/ai-hub"],
  ["تنظیمات", "/settings"],
  ["خانه", "/home"],
] as const;

const WIDE = { width: 1440, height: 900 };
const place = (page: Page, name: string) => page.getByRole("link", { name, exact: true });
const here = (page: Page) => page.locator('nav a[aria-current="page"]').filter({ visible: true });
const chip = (page: Page) => page.getByRole("button", { name: "تعویض کلاس" });

for (const [screen, size, places] of [
  ["a phone", undefined, BOTTOM],
  ["a wide screen", WIDE, SIDE],
] as const) {
  test.describe(`on ${screen}`, () => {
    if (size) test.use({ viewport: size });

    for (const means of ["by thumb", "by key"] as const) {
      test(`every place is one step away ${means}, and so is the way back`, async ({ page, seeder }) => {
        await seeder.evaluate(({ seedClassroom }) => seedClassroom());
        await page.goto("/home");
        await expect(here(page)).toHaveText("خانه");
        let last = "/home";
        for (const [name, address] of places) {
          if (means === "by thumb") await place(page, name).click();
          else {
            await tabTo(page, place(page, name));
            await page.keyboard.press("Enter");
          }
          await expect(page).toHaveURL(address);
          await expect(here(page)).toHaveText(name);
          await expect(page.locator("main")).not.toBeEmpty();
          await page.goBack();
          await expect(page).toHaveURL(last);
          await page.goForward();
          await expect(here(page)).toHaveText(name);
          last = address;
        }
      });
    }
  });
}

test("another classroom is two taps away, also after the next start", async ({ page, seeder }) => {
  await seeder.evaluate(async ({ seedClassroom }) => {
    await seedClassroom({ name: "امید" });
    await seedClassroom({ name: "بهار", isActive: false });
  });
  await page.goto("/home");
  await chip(page).click();
  await page.getByRole("dialog").getByRole("button", { name: "بهار" }).click();
  await expect(chip(page)).toHaveText("بهار");
  await expect(page.getByRole("dialog")).toHaveCount(0);
  await page.reload();
  await expect(chip(page)).toHaveText("بهار");
});

test("a half-filled form is left for another classroom only when the teacher says so", async ({
  page,
  seeder,
}) => {
  await seeder.evaluate(async ({ seedClassroom }) => {
    await seedClassroom({ name: "امید", isActive: false });
    await seedClassroom({ name: "قدیم", archivedAt: "2026-09-01T00:00:00.000Z" });
  });
  await page.goto("/students/new");
  const name = page.getByRole("textbox", { name: "نام", exact: true });
  await name.fill("آوا");
  const jump = page.getByRole("button", { name: "برو به «امید»" });
  await jump.click();
  await page.getByRole("dialog", { name: "کار ناتمام" }).getByRole("button", { name: "بمان" }).click();
  await expect(page.getByRole("dialog")).toHaveCount(0);
  await expect(name).toHaveValue("آوا");
  await jump.click();
  await page.getByRole("button", { name: "تعویض کن" }).click();
  await expect(jump).toHaveCount(0);
  await expect(name).toHaveValue("");
});

test.describe("without a mouse", () => {
  test.use({ viewport: WIDE });

  test("the keyboard chooses another classroom and goes on in its page", async ({ page, seeder }) => {
    await seeder.evaluate(async ({ seedClassroom }) => {
      await seedClassroom({ name: "امید" });
      await seedClassroom({ name: "بهار", isActive: false });
    });
    await page.goto("/home");
    await tabTo(page, chip(page));
    await page.keyboard.press("Enter");
    await tabTo(page, page.getByRole("dialog").getByRole("button", { name: "بهار" }));
    await page.keyboard.press("Enter");
    await expect(chip(page)).toHaveText("بهار");
    await page.keyboard.press("Tab");
    await expect(page.locator("main :focus")).toBeVisible();
  });
});

test("the news of a lost connection outlasts a change of page", async ({ page, seeder, context }) => {
  await seeder.evaluate(({ seedClassroom }) => seedClassroom());
  await page.clock.install();
  await page.goto("/students");
  await expect(here(page)).toHaveText("کلاس");
  await place(page, "خانه").click();
  await expect(here(page)).toHaveText("خانه");
  await page.clock.pauseAt(Date.now() + 3_600_000);

  const news = page.getByText("اینترنت قطع شد — داده‌ها آفلاین ذخیره می‌شوند");
  await context.setOffline(true);
  await expect(news).toBeVisible();
  await page.clock.runFor(2900);
  await place(page, "کلاس").click();
  await expect(here(page)).toHaveText("کلاس");
  await expect(news).toBeVisible();
  await page.clock.runFor(200);
  await expect(news).toBeHidden();
});
