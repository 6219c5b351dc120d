import type { Page } from "@playwright/test";
import { expect, test } from "./journey";

const title = (page: Page) => page.getByRole("heading", { level: 1 });

test("the bare address leads on: to the first run, and after it home", async ({ page, seeder }) => {
  await page.goto("/");
  await expect(page).toHaveURL(/\/onboarding$/);
  await seeder.evaluate(({ seedClassroom }) => seedClassroom());
  await page.goto("/");
  await expect(page).toHaveURL(/\/home$/);
  await expect(title(page)).toBeVisible();
});

test("two tabs at a first start bring every subject once, and neither fails", async ({ context }) => {
  const tabs = [await context.newPage(), await context.newPage()];
  const complaints: string[] = [];
  for (const tab of tabs) {
    tab.on("pageerror", (error) => complaints.push(String(error)));
    tab.on(
      "console",
      (message) => message.text().includes("initialization") && complaints.push(message.text()),
    );
  }
  await Promise.all(tabs.map((tab) => tab.goto("/")));
  for (const tab of tabs) await expect(tab).toHaveURL(/\/onboarding$/);
  expect(complaints).toEqual([]);
  expect(await tabs[0]?.evaluate(countSubjects)).toBe(285);
});

test("a tab is covered as soon as another wipes the device, and then starts afresh", async ({
  page,
  context,
  seeder,
}) => {
  await seeder.evaluate(({ seedClassroom }) => seedClassroom());
  await page.goto("/home");
  await expect(title(page)).toBeVisible();

  const other = await context.newPage();
  await other.route("**/other", (route) => route.fulfill({ contentType: "text/html", body: "" }));
  await other.goto("/other");
  await other.evaluate(deleteDatabase);
  await expect(page.getByRole("alertdialog")).toBeVisible();
  await other.evaluate(() => new BroadcastChannel("dorvik-device").postMessage({ type: "wiped" }));
  await expect(page).toHaveURL(/\/onboarding$/);
  await expect(page.getByRole("alertdialog")).toHaveCount(0);
});

test("a browser without a database says so instead of waiting for ever", async ({ page }) => {
  await page.addInitScript(() => Object.defineProperty(window, "indexedDB", { value: undefined }));
  await page.goto("/");
  await expect(page.getByText("این مرورگر جایی برای نگه داشتن اطلاعات نمی‌دهد")).toBeVisible();
});

test("a start that an older page holds up says so, and goes on as soon as that one is closed", async ({
  page,
  context,
}) => {
  const older = await context.newPage();
  await older.route("**/older", (route) => route.fulfill({ contentType: "text/html", body: "" }));
  await older.goto("/older");
  await older.evaluate(
    () =>
      new Promise((resolve) => {
        indexedDB.open("dorvik-moallem", 10).onsuccess = resolve;
      }),
  );
  await page.goto("/");
  await expect(page.getByText("نسخه‌ی قدیمی‌تر برنامه در زبانه‌ی دیگری باز است")).toBeVisible();
  await older.close();
  await expect(page).toHaveURL(/\/onboarding$/);
  await expect(title(page)).toBeVisible();
});

test.describe("on a bad connection", () => {
  // Else the worker would have every script at hand.
  test.use({ serviceWorkers: "block" });

  test("a page stays until the next one is there, and a script that can't be had is asked for again", async ({
    page,
    seeder,
  }) => {
    await seeder.evaluate(({ seedClassroom }) => seedClassroom());
    await page.goto("/settings");
    const settings = await title(page).textContent();
    let cut = () => {};
    const isCut = new Promise<void>((resolve) => {
      cut = resolve;
    });
    await page.route("**/assets/*.js", async (route) => {
      await isCut;
      await route.abort();
    });

    const isAsked = page.waitForRequest("**/assets/*.js");
    await page.evaluate(() => history.pushState(null, "", "/new-year"));
    await isAsked;
    await expect(title(page)).toHaveText(settings ?? "");
    cut();
    await expect(page.getByRole("heading", { name: "خطایی رخ داده است" })).toBeVisible();

    await page.unroute("**/assets/*.js");
    await page.getByRole("button", { name: "تلاش مجدد" }).click();
    await expect(title(page)).toBeVisible();
    await expect(title(page)).not.toHaveText("خطایی رخ داده است");
  });
});

// These run in the page.

function countSubjects(): Promise<number> {
  return new Promise((resolve, reject) => {
    const opening = indexedDB.open("dorvik-moallem");
    opening.onerror = () => reject(opening.error);
    opening.onsuccess = () => {
      const counting = opening.result.transaction("subjects").objectStore("subjects").count();
      counting.onsuccess = () => resolve(counting.result);
    };
  });
}

function deleteDatabase(): Promise<void> {
  return new Promise((resolve, reject) => {
    const deletion = indexedDB.deleteDatabase("dorvik-moallem");
    deletion.onsuccess = () => resolve();
    deletion.onerror = () => reject(deletion.error);
  });
}
