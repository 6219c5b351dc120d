import type { Page } from "@playwright/test";
import { ADDRESSES, isInApp } from "../src/shell/addresses";
import { expect, test } from "./journey";

test("a deep link opens its page", async ({ page, seeder }) => {
  await seeder.evaluate(({ seedClassroom }) => seedClassroom());
  const response = await page.goto("/schedule/edit?day=2");
  expect(response?.status()).toBe(200);
  await expect(page.getByRole("heading", { level: 1 })).toBeVisible();
  await expect(page).toHaveURL(/\/schedule\/edit\?day=2$/);
});

test("an unknown address shows the Persian not-found page", async ({ page }) => {
  const response = await page.goto("/no/such/page");
  expect(response?.status()).toBe(404);
  await expect(page.getByRole("heading", { name: "این صفحه پیدا نشد" })).toBeVisible();
});

test("an unknown address of the setup keeps its frame", async ({ page }) => {
  await page.goto("/onboarding/nowhere");
  await expect(page.getByRole("heading", { name: "این صفحه پیدا نشد" })).toBeVisible();
  await expect(page.getByText("مرحله ۱ از ۷")).toBeVisible();
});

test.describe("without any script", () => {
  test.use({ javaScriptEnabled: false });

  test("the document is Persian, runs from right to left and shows the spinner", async ({ page }) => {
    await page.goto("/students");
    await expect(page.locator("html")).toHaveAttribute("lang", "fa");
    await expect(page.locator("html")).toHaveAttribute("dir", "rtl");
    await expect(page.getByRole("status", { name: "در حال آماده‌سازی" })).toBeVisible();
  });
});

test("the document has its theme before the application's scripts arrive", async ({ page }) => {
  await page.route("**/assets/*.js", (route) => route.abort());
  await page.goto("/home");
  await expect(page.locator("html")).toHaveClass("light");
  await page.evaluate(() => localStorage.setItem("theme", "dark"));
  await page.reload();
  await expect(page.locator("html")).toHaveClass("dark");
});

test("every address of the first run answers with a page and without an error", async ({ page }) => {
  test.slow();
  await openAll(
    page,
    ADDRESSES.filter((address) => !isInApp(address)),
  );
});

test("every address in the application answers with its page and without an error", async ({
  page,
  seeder,
}) => {
  test.slow();
  await seeder.evaluate(async ({ seedClassroom, seedStudents, seedTimetable }) => {
    const classroom = await seedClassroom();
    await seedStudents(classroom, 3);
    await seedTimetable(classroom);
  });
  await openAll(page, ADDRESSES.filter(isInApp));
});

async function openAll(page: Page, addresses: readonly string[]) {
  let address = "";
  const errors: string[] = [];
  page.on("pageerror", (error) => errors.push(`${address}: ${error}`));
  page.on("console", (message) => message.type() === "error" && errors.push(`${address}: ${message.text()}`));
  for (address of addresses) {
    const response = await page.goto(address);
    expect.soft(response?.status(), address).toBe(200);
    await expect.soft(page.locator("#root"), address).not.toBeEmpty();
    await expect.soft(page.locator(".start-spinner").filter({ visible: true }), address).toHaveCount(0);
  }
  expect(errors).toEqual([]);
}
