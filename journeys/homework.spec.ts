import { expect, test } from "./journey";
import { untilShellIsKept } from "./kept-shell";

test.use({ serviceWorkers: "allow", permissions: ["clipboard-read", "clipboard-write"] });

/** A Monday; on Tuesday there are science and mathematics. */
const NOON = new Date("2026-11-09T12:30:00+03:30");

test("a draft and a homework written without a network reach the parents in one message", async ({
  page,
  connection,
  model,
  seeder,
}) => {
  await page.clock.setFixedTime(NOON);
  await seeder.evaluate(async ({ seedClassroom, seedTimetable }) => {
    await seedTimetable(await seedClassroom({ grade: 3 }));
  });
  const sheet = page.getByRole("dialog");
  const text = sheet.getByRole("textbox", { name: "متن تکلیف" });
  const store = () => sheet.getByRole("button", { name: "ثبت تکلیف" }).click();

  await page.goto("/lesson-today");
  const science = page.getByRole("article").filter({ has: page.getByRole("heading", { name: "علوم" }) });
  const heading = science.getByRole("heading", { level: 3 }).first();
  await expect(heading).toHaveText(/^درس ۱/);
  const topic = await heading.innerText();
  await science.getByRole("button", { name: "ثبت تدریس" }).click();
  await sheet.getByRole("button", { name: "هیچ‌کدام" }).click();

  model.says('{"title": "دماسنج", "description": "دمای اتاق را سه بار بخوان."}');
  await page.goto("/home");
  await page.getByRole("button", { name: "ثبت تکلیف" }).click();
  await sheet.getByRole("button", { name: "علوم" }).click();
  await sheet.getByRole("button", { name: topic }).click();
  await expect(text).toHaveValue("دماسنج\n\nدمای اتاق را سه بار بخوان.");
  await store();
  await expect(sheet).toHaveCount(0);
  await untilShellIsKept(page);

  connection.fail("refuse", "/");
  await page.getByRole("link", { name: "مدیریت و ارسال تکالیف" }).click();
  await page.getByRole("button", { name: "تکلیف", exact: true }).click();
  await sheet.getByRole("button", { name: "ریاضی" }).click();
  await text.fill("صفحه‌ی ۱۲");
  await store();
  await expect(page.getByText("تحویل: ۱۹ آبان")).toHaveCount(2);

  await page.getByRole("button", { name: "جمع‌بندی و ارسال تکالیف برای روز کاری بعد" }).click();
  await sheet.getByRole("button", { name: "کپی برای ارسال" }).click();
  await expect(sheet.getByRole("button", { name: "کپی شد" })).toBeVisible();
  const message = await page.evaluate(() => navigator.clipboard.readText());
  expect(message).toContain("تکالیف فردا\n\n");
  expect(message).toContain("علوم:\n- دماسنج");
  expect(message).toContain("ریاضی:\n- صفحه‌ی ۱۲");
});
