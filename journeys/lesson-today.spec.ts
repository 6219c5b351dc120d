import { expect, test } from "./journey";
import { untilShellIsKept } from "./kept-shell";
import { killPage } from "./kill-page";

test.use({ serviceWorkers: "allow" });

/** A Monday, with lessons. */
const MORNING = new Date("2026-11-09T07:50:00+03:30");

test("a teacher gets the year's topics once, then records her lessons and closes the day without a network", async ({
  page,
  connection,
  seeder,
}) => {
  await page.clock.setFixedTime(MORNING);
  await seeder.evaluate(async ({ seedClassroom, seedTimetable }) => {
    await seedTimetable(await seedClassroom({ grade: 3 }));
  });
  await page.goto("/lesson-today");
  const card = page.getByRole("article").filter({ has: page.getByRole("heading", { name: "علوم" }) });
  const topic = card.getByRole("heading", { level: 3 }).first();
  await expect(topic).toHaveText(/^درس ۱/);
  const first = await topic.innerText();
  await untilShellIsKept(page);

  // Homework is offered after each lesson.
  const noHomework = page.getByRole("button", { name: "هیچ‌کدام" });
  await page.addLocatorHandler(noHomework, () => noHomework.click());
  connection.fail("refuse", "/");
  await card.getByRole("button", { name: "ثبت تدریس" }).click();
  await expect(topic).not.toHaveText(first);
  await page.getByRole("button", { name: "اتمام امروز" }).click();
  await page.getByRole("button", { name: "اتمام روز" }).click();
  await expect(page.getByText("برنامه: سه‌شنبه ۱۹ آبان ۱۴۰۵")).toBeVisible();

  const next = await killPage(page);
  await next.clock.setFixedTime(MORNING);
  await next.goto("/lesson-today");
  await expect(next.getByRole("heading", { name: "مرور و برنامه‌ریزی" })).toBeVisible();
  await next.getByRole("button", { name: "علوم" }).first().click();
  await expect(next.getByRole("dialog").getByRole("listitem")).toHaveText([first]);
});
