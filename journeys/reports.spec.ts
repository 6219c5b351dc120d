import { readFile } from "node:fs/promises";
import { expect, test } from "./journey";
import { untilShellIsKept } from "./kept-shell";

test.use({ serviceWorkers: "allow" });

test("a teacher without a network saves her whole class's report cards as one file", async ({
  page,
  seeder,
}) => {
  await seeder.evaluate(async ({ seedClassroom, seedStudents, seedSubjects }) => {
    const classroom = await seedClassroom();
    await seedSubjects(classroom.grade);
    await seedStudents(classroom, 6);
  });
  await page.goto("/reports");
  await untilShellIsKept(page);
  await page.context().setOffline(true);
  await page.getByRole("link", { name: "کارنامه‌ی چاپی" }).click();
  const [download] = await Promise.all([
    page.waitForEvent("download"),
    page.getByRole("button", { name: "ذخیره‌ی PDF" }).click(),
  ]);
  const file = (await readFile(await download.path())).toString("latin1");
  expect(file.match(/\/Width 1270\/Height 1796/g)).toHaveLength(6);
});
