import { cp, mkdtemp, readFile, rm, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, operate, test } from "./journey";

test("a month of plans comes with a tap, and again when the curriculum office has corrected it", async ({
  page,
  server,
  seeder,
}) => {
  await seeder.evaluate(({ seedClassroom }) => seedClassroom({ name: "سوم الف", grade: 3 }));
  await page.goto("/content-library");
  const months = page.getByRole("main").getByRole("listitem");
  const mehr = months.filter({ has: page.getByRole("heading", { name: "مهر" }) });
  await mehr.getByRole("button", { name: "دانلود طرح درس‌ها" }).click();
  await expect(mehr.getByText("نصب شده")).toBeVisible();

  const folder = await mkdtemp(join(tmpdir(), "dorvik-plans-"));
  await cp("server/content/grade-3", folder, { recursive: true });
  const file = join(folder, "1-mehr-riazi.md");
  await writeFile(file, (await readFile(file, "utf8")).replace("\n# ", "\n# اصلاح‌شده: "));
  await operate(server, "plans", "--grade", "3", "--folder", folder);
  await rm(folder, { recursive: true });

  await page.goto("/home");
  await expect(page.getByText("به‌روزرسانی بخش «مهر»")).toBeVisible();
  await page.getByRole("button", { name: "به‌روزرسانی طرح درس‌ها" }).click();
  await expect(page.getByRole("link", { name: "مدیریت محتوا در کتابخانه" })).toBeHidden();
  await page.goto("/content-library");
  await expect(months.getByText("نصب شده")).toHaveCount(3);
});
