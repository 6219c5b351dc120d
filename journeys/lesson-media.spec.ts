import { expect, test } from "./journey";
import { untilShellIsKept } from "./kept-shell";

// The media are on the port beside the server's own.
test.use({ serviceWorkers: "allow", baseURL: ({ server }, use) => use(server.address) });

test("what a teacher has fetched at home is there in a room without a network, all but the film", async ({
  page,
  context,
  seeder,
}) => {
  await seeder.evaluate(async ({ seedClassroom, seedSubjects }) => {
    await seedClassroom({ grade: 3 });
    await seedSubjects(3);
  });
  await page.goto("/content-library");
  const azar = page
    .getByRole("main")
    .getByRole("listitem")
    .filter({ has: page.getByRole("heading", { name: "آذر" }) });
  await azar.getByRole("button", { name: "دانلود طرح درس‌ها" }).click();
  await expect(azar.getByText("نصب شده")).toBeVisible();

  const openPlan = async () => {
    await page.goto("/lesson-bank");
    await page.getByRole("button", { name: "علوم", exact: true }).click();
    const topics = page.locator('[data-strip-pane="subj_g3_3"]').getByRole("listitem");
    await topics.filter({ hasText: "سفر دایره‌ای آب" }).click();
    await page.getByRole("button", { name: "گام‌های تدریس" }).click();
  };
  const plan = page.getByRole("dialog", { name: "سفر دایره‌ای آب" });
  const picture = page.getByRole("button", { name: "چهار ایستگاه سفر آب" });
  const film = page.getByRole("button", { name: "سفر آب در شانزده ثانیه" });

  await openPlan();
  await film.click();
  const viewer = page.getByRole("dialog", { name: "سفر آب در شانزده ثانیه" });
  await viewer.locator("video").click();
  await expect(viewer.getByRole("button", { name: "توقف" })).toBeVisible();
  await expect
    .poll(() => viewer.locator("video").evaluate((video: HTMLVideoElement) => video.currentTime))
    .toBeGreaterThan(0.5);
  // Over the plan's sheet, Escape closes only what lies on top.
  await page.keyboard.press("Escape");
  await expect(viewer).toBeHidden();
  await expect(plan).toBeVisible();

  await page.goto("/settings#offline-content");
  await untilShellIsKept(page);
  await page.getByRole("button", { name: "دانلود محتوای آفلاین این پایه" }).click();
  await page.getByRole("button", { name: "شروع دانلود" }).click();
  await expect(page.getByText(/فایل با موفقیت روی دستگاه ذخیره شد/)).toBeVisible();

  await context.setOffline(true);
  await openPlan();
  await expect(page.getByText("این رسانه آفلاین در دسترس نیست")).toBeVisible();
  await picture.click();
  const shown = page.getByRole("dialog", { name: "چهار ایستگاه سفر آب" }).getByRole("img");
  await expect.poll(() => shown.evaluate((image: HTMLImageElement) => image.naturalWidth)).toBe(1200);
});
