import { readFile } from "node:fs/promises";
import { expect, test } from "./journey";
import { untilShellIsKept } from "./kept-shell";

test.use({ serviceWorkers: "allow" });

test("the week becomes a printable file on a phone that has lost its network", async ({
  page,
  connection,
  seeder,
}) => {
  await seeder.evaluate(async ({ seedClassroom, seedTimetable }) => seedTimetable(await seedClassroom()));
  await page.goto("/home");
  await untilShellIsKept(page);
  connection.fail("refuse", "/");

  await page.goto("/schedule");
  await page.getByRole("button", { name: "دانلود" }).click();
  await page.getByRole("radio", { name: "مینیمال" }).check();
  const [download] = await Promise.all([
    page.waitForEvent("download"),
    page.getByRole("button", { name: "ذخیره" }).click(),
  ]);
  expect(download.suggestedFilename()).toMatch(/^dorvik-schedule-14\d\d-\d\d-\d\d\.pdf$/);
  await expect(page.getByText(`PDF با نام «${download.suggestedFilename()}» دانلود شد.`)).toBeVisible();
  const file = (await readFile(await download.path())).toString("latin1");
  expect(file).toMatch(/^%PDF-.*\/Count 1\/.*\/Width 1797\/Height 1270.*%%EOF\n$/s);
});
