import { expect, test } from "./journey";
import { untilShellIsKept } from "./kept-shell";

// The media are on the port beside the server's own.
test.use({ serviceWorkers: "allow", baseURL: ({ server }, use) => use(server.address) });

test("with one tap a grade's files come onto the device, and the application knows them without a network", async ({
  page,
  context,
  seeder,
}) => {
  await seeder.evaluate(({ seedClassroom }) => seedClassroom({ grade: 3 }));
  await page.goto("/settings#offline-content");
  await untilShellIsKept(page);
  const open = () => page.getByRole("button", { name: "دانلود محتوای آفلاین این پایه" }).click();
  await open();
  await page.getByRole("button", { name: "شروع دانلود" }).click();
  await expect(page.getByText(/فایل با موفقیت روی دستگاه ذخیره شد/)).toBeVisible();

  await context.setOffline(true);
  await page.reload();
  await open();
  await expect(page.getByText(/^همه‌ی .* فایل این پایه از قبل روی دستگاه شما ذخیره است/)).toBeVisible();
});
