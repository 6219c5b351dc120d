import type { JSHandle, Page } from "@playwright/test";
import { ADDRESSES, isInApp } from "../src/shell/addresses";
import { Host, makeNextBuild } from "./host";
import { expect, test as journey } from "./journey";
import { keptBuilds, untilShellIsKept } from "./kept-shell";
import type { Seeder } from "./seeder";

const BUILD = "dist/web";

const test = journey.extend<{ host: Host }, { nextBuild: string }>({
  nextBuild: [
    // biome-ignore lint/correctness/noEmptyPattern: the pattern tells the runner which fixtures this one needs
    async ({}, use) => {
      const { folder, remove } = await makeNextBuild(BUILD);
      await use(folder);
      await remove();
    },
    { scope: "worker" },
  ],
  // biome-ignore lint/correctness/noEmptyPattern: see above
  host: async ({}, use) => {
    const host = new Host(BUILD);
    await host.open();
    await use(host);
    host.close();
  },
  baseURL: ({ host }, use) => use(host.address),
});
test.use({ serviceWorkers: "allow" });

const isNext = (page: Page) => page.locator("html[data-build=next]");
const applyButton = (page: Page) => page.getByRole("button", { name: "تازه کن" });

/** The seeder's own page goes: an open page keeps the build that it came from. */
async function finishSetup(page: Page, seeder: JSHandle<Seeder>) {
  await seeder.evaluate(({ seedClassroom }) => seedClassroom());
  for (const other of page.context().pages()) if (other !== page) await other.close();
}

async function visit(page: Page, address: string) {
  await page.goto(address);
  await untilShellIsKept(page);
}

/** The next build is offered once its worker has fetched it. */
async function reloadUntilOffered(page: Page) {
  await page.reload();
  await applyButton(page).waitFor({ timeout: 200_000 });
}

/** As a link in the application does. */
async function goOn(page: Page, address: string) {
  const before = await page.locator("#root").innerText();
  await page.evaluate((to) => void setTimeout(() => history.pushState(null, "", to)), address);
  await expect(page.locator("#root")).not.toHaveText(before, { useInnerText: true });
}

async function doAndReload(page: Page, action: () => Promise<void>) {
  // The action may have to wait for its button first.
  const loaded = page.waitForEvent("load", { timeout: 0 });
  await action();
  await loaded;
}

async function expectPage(page: Page) {
  await expect(page.locator("#root")).not.toBeEmpty();
  await expect(page.locator(".start-spinner").filter({ visible: true })).toHaveCount(0);
  await expect(page.getByText("خطایی رخ داده است")).toHaveCount(0);
}

test("after one visit every address opens without a network", async ({ page, host, seeder }) => {
  test.slow();
  const openAll = async (addresses: readonly string[]) => {
    for (const address of addresses) {
      const response = await page.goto(`${address}?from=home`);
      expect(response?.status(), address).toBe(200);
      await expectPage(page);
    }
  };
  await visit(page, "/");
  host.broken = /./;
  await openAll(ADDRESSES.filter((address) => !isInApp(address)));
  await finishSetup(page, seeder);
  await openAll(ADDRESSES.filter(isInApp));
  await page.goto("/no/such/page");
  await expect(page.getByRole("heading", { name: "این صفحه پیدا نشد" })).toBeVisible();
});

test("the next build is offered, applied, and alone afterwards", async ({
  page,
  host,
  nextBuild,
  seeder,
}) => {
  await finishSetup(page, seeder);
  await visit(page, "/settings");
  host.publish(nextBuild);
  await reloadUntilOffered(page);
  await expect(isNext(page)).toHaveCount(0);
  await doAndReload(page, () => applyButton(page).click());
  await expect(isNext(page)).toHaveCount(1);
  await keptBuilds(page).toEqual(["whole"]);

  host.broken = /./;
  await page.goto("/schedule");
  await expectPage(page);
  await expect(isNext(page)).toHaveCount(1);
  await expect(applyButton(page)).toHaveCount(0);
});

test("a build whose download breaks off harms nothing and is completed later", async ({
  page,
  host,
  nextBuild,
  seeder,
}) => {
  await finishSetup(page, seeder);
  await visit(page, "/settings");
  host.publish(nextBuild);
  host.broken = /\.next\.js/;
  await reloadUntilOffered(page);

  host.broken = /./;
  // With no page open, the worker that waited takes over by itself.
  await expect
    .poll(async () => {
      await page.goto("about:blank");
      await page.goto("/schedule");
      return page.evaluate(async () => (await navigator.serviceWorker.getRegistration())?.waiting);
    })
    .toBeNull();
  await expectPage(page);
  await keptBuilds(page).toEqual(["whole", "part"]);

  host.broken = undefined;
  await page.reload();
  await keptBuilds(page).not.toContain("part");
  await page.reload();
  await expectPage(page);
  await expect(isNext(page)).toHaveCount(1);
  await keptBuilds(page).toEqual(["whole"]);
});

test("another tab keeps its page and its input until it goes on, a wizard until its end", async ({
  page,
  context,
  host,
  nextBuild,
  seeder,
}) => {
  await finishSetup(page, seeder);
  await visit(page, "/settings");
  const [other, wizard] = [await context.newPage(), await context.newPage()];
  await other.goto("/schedule");
  await wizard.goto("/onboarding/teacher");
  await expectPage(wizard);
  host.publish(nextBuild);
  await reloadUntilOffered(page);
  await doAndReload(page, () => applyButton(page).click());
  await expect(isNext(page)).toHaveCount(1);
  await keptBuilds(page).toEqual(["whole", "whole"]);

  await goOn(wizard, "/onboarding/classroom");
  await expectPage(wizard);
  await expect(isNext(wizard)).toHaveCount(0);
  await doAndReload(wizard, () => goOn(wizard, "/home"));
  await expectPage(wizard);
  await expect(isNext(wizard)).toHaveCount(1);

  await expect(isNext(other)).toHaveCount(0);
  await doAndReload(other, () => goOn(other, "/students"));
  await expectPage(other);
  await expect(isNext(other)).toHaveCount(1);
  await keptBuilds(page).toEqual(["whole"]);
});

test("the next build waits for unsaved input", async ({ page, host, nextBuild, seeder }) => {
  await finishSetup(page, seeder);
  await visit(page, "/schedule/edit");
  host.publish(nextBuild);
  await reloadUntilOffered(page);
  const change = page.getByRole("switch", { name: "برنامه‌ی من هفته‌درمیان است" });
  await change.click();
  await applyButton(page).click();
  await expect(page.getByRole("alert").filter({ hasText: "اول این را تمام کن" })).toBeVisible();
  await page.getByRole("button", { name: "باشد، بعد از آن" }).click();
  await expect(change).toBeChecked();
  await page.getByRole("button", { name: "ذخیره برنامه" }).click();
  await doAndReload(page, () => applyButton(page).click());
  await expect(isNext(page)).toHaveCount(1);
});

test("a version that no longer works makes way for the next build", async ({ page, host, nextBuild }) => {
  await visit(page, "/");
  host.publish(nextBuild);
  host.release = { latest: 1000, minSupported: 1000 };
  await page.reload();
  await keptBuilds(page).toEqual(["whole", "whole"]);
  await doAndReload(page, () => page.getByRole("button", { name: "تازه‌سازی صفحه" }).click());
  await expect(isNext(page)).toHaveCount(1);
});

test("a page that is older than the teacher's records makes way for the build that can read them", async ({
  page,
  host,
  nextBuild,
  seeder,
}) => {
  await finishSetup(page, seeder);
  await visit(page, "/settings");
  host.publish(nextBuild);
  await reloadUntilOffered(page);
  await page.evaluate(
    () =>
      new Promise<void>((resolve) => {
        const request = indexedDB.open("dorvik-moallem", 10_000);
        request.onsuccess = () => {
          request.result.close();
          resolve();
        };
      }),
  );
  await page.reload();
  await expect(isNext(page)).toHaveCount(0);
  await doAndReload(page, () => page.getByRole("button", { name: "بارگذاری دوباره" }).click());
  await expect(isNext(page)).toHaveCount(1);
  await expect(page).toHaveURL(/\/settings$/);
});

test.describe("without a worker", () => {
  test.use({ serviceWorkers: "block" });

  test("a page whose script is gone comes from the next build", async ({ page, host, nextBuild, seeder }) => {
    await finishSetup(page, seeder);
    await page.goto("/settings");
    await expectPage(page);
    host.publish(nextBuild);
    await doAndReload(page, () => goOn(page, "/students"));
    await expectPage(page);
    await expect(isNext(page)).toHaveCount(1);
  });
});
