import { cp, mkdtemp, readFile, rm, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, operate, test } from "./journey";
import { untilShellIsKept } from "./kept-shell";

test.use({ serviceWorkers: "allow" });

test("a month of plans comes with a tap, can be changed and read anywhere, and a correction leaves her own alone", async ({
  page,
  server,
  connection,
  seeder,
}) => {
  await seeder.evaluate(async ({ seedClassroom, seedSubjects }) => {
    await seedClassroom({ name: "سوم الف", grade: 3 });
    await seedSubjects(3);
  });
  await page.goto("/content-library");
  const months = page.getByRole("main").getByRole("listitem");
  const mehr = months.filter({ has: page.getByRole("heading", { name: "مهر" }) });
  await mehr.getByRole("button", { name: "دانلود طرح درس‌ها" }).click();
  await expect(mehr.getByText("نصب شده")).toBeVisible();

  // She renames the first topic of mathematics and teaches it second.
  const topics = page.locator('[data-strip-pane="subj_g3_2"]').getByRole("listitem");
  await page.goto("/lesson-bank");
  await page.getByRole("button", { name: "ریاضی", exact: true }).click();
  await topics.first().click();
  await page.getByRole("button", { name: "ویرایش این مبحث" }).click();
  await page.getByRole("textbox", { name: "عنوان مبحث" }).fill("عددها با چینه");
  await page.getByRole("button", { name: "ذخیره‌ی تغییرات" }).click();
  await page.getByRole("button", { name: "جابه‌جایی مبحث به جایگاه بعدی" }).click();
  await expect(page.getByText("مبحث ۲ از")).toBeVisible();

  await untilShellIsKept(page);
  connection.fail("refuse", "/");
  await page.goto("/lesson-bank");
  await page.getByRole("button", { name: "ریاضی", exact: true }).click();
  await topics.nth(1).click();
  await page.getByRole("button", { name: "گام‌های تدریس" }).click();
  await expect(page.getByRole("dialog", { name: "عددها با چینه" }).getByText("دقیقه").first()).toBeVisible();
  connection.recover();

  const folder = await mkdtemp(join(tmpdir(), "dorvik-plans-"));
  await cp("server/content/grade-3", folder, { recursive: true });
  const file = join(folder, "1-mehr-riazi.md");
  await writeFile(file, (await readFile(file, "utf8")).replaceAll("\n# ", "\n# اصلاح‌شده: "));
  await operate(server, "plans", "--grade", "3", "--folder", folder);
  await rm(folder, { recursive: true });

  await page.goto("/home");
  // The news pushes nothing down under her thumb: it is there when she comes back to the page.
  await expect(async () => {
    await page.getByRole("link", { name: "برنامه", exact: true }).click();
    await page.getByRole("link", { name: "خانه", exact: true }).click();
    await expect(page.getByText("به‌روزرسانی بخش «مهر»")).toBeVisible({ timeout: 1000 });
  }).toPass();
  await page.getByRole("button", { name: "به‌روزرسانی طرح درس‌ها" }).click();
  await page.getByRole("button", { name: "ویرایش‌های من بمونه" }).click();
  await expect(page.getByRole("link", { name: "مدیریت محتوا در کتابخانه" })).toBeHidden();
  await page.goto("/content-library");
  await expect(months.getByText("نصب شده")).toHaveCount(3);
  await page.goto("/lesson-bank");
  await expect(topics.first()).toContainText("اصلاح‌شده");
  await expect(topics.nth(1)).toContainText("عددها با چینه");
});
