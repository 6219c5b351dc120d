import { readFile } from "node:fs/promises";
import { expect, test } from "./journey";

test("a finished file reaches the teacher's downloads with its name and its bytes", async ({
  page,
  seeder,
}) => {
  await seeder.evaluate(async ({ seedClassroom, seedTimetable }) => {
    await seedTimetable(await seedClassroom({ name: "هفتم ب", isActive: false }));
    await seedTimetable(await seedClassroom({ name: "هفتم الف" }));
  });
  await page.goto("/schedule");
  await page.getByText("همه‌ی کلاس‌ها", { exact: true }).click();
  await page.getByRole("button", { name: "دانلود" }).click();
  const [download] = await Promise.all([
    page.waitForEvent("download"),
    page.getByRole("button", { name: "اشتراک‌گذاری" }).click(),
  ]);
  expect(download.suggestedFilename()).toMatch(/^dorvik-my-week-14\d\d-\d\d-\d\d\.pdf$/);
  const file = (await readFile(await download.path())).toString("latin1");
  const table = Number(/startxref\n(\d+)\n%%EOF\n$/.exec(file)?.[1]);
  expect(file.slice(table, table + 4)).toBe("xref");
});

test("the browser's offer to install waits in the settings", async ({ page, seeder }) => {
  await seeder.evaluate(({ seedClassroom }) => seedClassroom());
  await page.goto("/home");
  await expect(page.getByRole("link", { name: "تنظیمات" })).toBeVisible();
  const isHeld = await page.evaluate(() => {
    const prompt = async () => ({ outcome: "accepted" as const });
    const offer = Object.assign(new Event("beforeinstallprompt", { cancelable: true }), { prompt });
    return !window.dispatchEvent(offer);
  });
  expect(isHeld).toBe(true);
  await page.getByRole("link", { name: "تنظیمات" }).click();
  await page.getByRole("tab", { name: "برنامه" }).click();
  await page.getByRole("button", { name: "نصب روی صفحه‌ی خانه" }).click();
  await expect(page.getByText("«افزودن به صفحه‌ی اصلی»")).toBeVisible();
  await page.evaluate(() => window.dispatchEvent(new Event("appinstalled")));
  await expect(page.getByText("اپ روی دستگاهت نصب است.")).toBeVisible();
});

test("the home screen gets the icons that the manifest promises", async ({ page }) => {
  await page.goto("/onboarding");
  const icons = await page.evaluate(async () => {
    const address = document.querySelector<HTMLLinkElement>("link[rel=manifest]")?.href ?? "";
    const manifest: { icons: { src: string; sizes: string }[] } = await (await fetch(address)).json();
    return Promise.all(
      manifest.icons.map(async ({ src, sizes }) => {
        const picture = new Image();
        picture.src = src;
        await picture.decode();
        return { promised: sizes, real: `${picture.naturalWidth}x${picture.naturalHeight}` };
      }),
    );
  });
  const drawn = icons.filter((icon) => icon.promised !== "any");
  expect(drawn.map((icon) => icon.real)).toEqual(drawn.map((icon) => icon.promised));
  expect(drawn.map((icon) => icon.promised)).toContain("512x512");
});
