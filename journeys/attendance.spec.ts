import type { Page } from "@playwright/test";
import { expect, test } from "./journey";
import { killPage } from "./kill-page";

test.use({ hasTouch: true });

const ADDRESS = "/attendance/today";
const note = (page: Page) => page.getByText("✓ تغییرات آنی ذخیره می‌شوند");
const students = (page: Page) => page.getByRole("main").getByRole("listitem");
/** The button that a thumb finds at the end of the line. */
const status = (page: Page, place: number) =>
  students(page)
    .nth(place)
    .getByRole("button", { name: /(حاضر|غایب|تأخیر)$/ });

test("today's attendance is taken by thumb, and what was shown as saved outlives a killed page", async ({
  page,
  seeder,
}) => {
  await seeder.evaluate(async ({ seedClassroom, seedStudents }) => seedStudents(await seedClassroom(), 40));
  await page.goto(ADDRESS);
  await status(page, 3).tap();
  await status(page, 20).tap();
  await status(page, 39).tap();
  await status(page, 39).tap();
  await students(page)
    .nth(20)
    .getByRole("button", { name: /^علت غیبت/ })
    .tap();
  const reason = page.getByRole("dialog");
  await reason.getByRole("button", { name: "موجه", exact: true }).tap();
  await reason.getByRole("textbox").fill("مریض بود");
  await reason.getByRole("button", { name: "ذخیره" }).tap();
  await expect(reason).toHaveCount(0);
  await page.getByRole("button", { name: "ثبت حضور و غیاب" }).tap();
  await expect(note(page)).toBeVisible();

  const second = await killPage(page);
  await second.goto(ADDRESS);
  await expect(note(second)).toBeVisible();
  await expect(status(second, 3)).toHaveText("غایب");
  await expect(students(second).nth(20)).toContainText("علت (موجه)");
  await expect(status(second, 39)).toHaveText("تأخیر");
  await expect(second.getByRole("button", { name: /حاضر$/ })).toHaveCount(37);

  // From now on a tap is stored by itself, and another tab shows what is stored.
  const other = await second.context().newPage();
  await other.goto(ADDRESS);
  await expect(status(other, 0)).toHaveText("حاضر");
  await second.bringToFront();
  await status(second, 0).tap();
  await expect(status(other, 0)).toHaveText("غایب");
  const third = await killPage(second);
  await third.goto(ADDRESS);
  await expect(status(third, 0)).toHaveText("غایب");
});

test("two tabs take one roll call: each shows what the other marks, also after a reload, and either stores it all", async ({
  page,
  seeder,
}) => {
  await seeder.evaluate(async ({ seedClassroom, seedStudents }) => seedStudents(await seedClassroom(), 5));
  await page.goto(ADDRESS);
  await expect(students(page)).toHaveCount(5);
  const other = await page.context().newPage();
  await other.goto(ADDRESS);
  await status(other, 0).tap();
  await page.bringToFront();
  await expect(status(page, 0)).toHaveText("غایب");
  await status(page, 1).tap();
  await page.reload();
  await expect(status(page, 1)).toHaveText("غایب");

  await other.bringToFront();
  await other.getByRole("button", { name: "ثبت حضور و غیاب" }).tap();
  await expect(note(page)).toBeVisible();
  for (const tab of [other, page]) {
    await expect(status(tab, 0)).toHaveText("غایب");
    await expect(status(tab, 1)).toHaveText("غایب");
  }
});
