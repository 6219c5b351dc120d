import { expect, test } from "./journey";
import { untilShellIsKept } from "./kept-shell";

test.use({ serviceWorkers: "allow" });

test("without a network a child is asked, the whole class is marked, and both stand on the child's page", async ({
  page,
  connection,
  seeder,
}) => {
  const id = await seeder.evaluate(async ({ seedClassroom, seedSubjects, seedStudents }) => {
    const classroom = await seedClassroom({ grade: 5 });
    await seedSubjects(5);
    const [first] = await seedStudents(classroom, 3);
    return first?.id;
  });
  await page.goto("/home");
  await untilShellIsKept(page);
  connection.fail("refuse", "/");

  const students = page.getByRole("main").getByRole("listitem");
  const ali = students.filter({ hasText: "علی محمدی" });
  await page.getByRole("link", { name: "پرسش کلاسی" }).click();
  await ali.getByRole("button", { name: "خوب", exact: true }).click();
  await page.getByRole("button", { name: "ذخیره ارزیابی ۱ دانش‌آموز" }).click();
  await expect(page.getByText("ذخیره شد — ۱ دانش‌آموز ثبت شدند")).toBeVisible();
  await expect(students.last()).toContainText("علی محمدی");

  await page.goto("/exam/new");
  await page.getByRole("button", { name: "ریاضی" }).click();
  for (const student of await students.all()) {
    await student.getByRole("button", { name: "خیلی خوب" }).click();
  }
  await page.getByRole("button", { name: "ذخیره نتایج ۳ دانش‌آموز" }).click();
  await expect(page.getByText("ارزشیابی با موفقیت ذخیره شد")).toBeVisible();

  await page.goto(`/student?id=${id}`);
  await page.getByRole("button", { name: "ارزیابی" }).first().click();
  await expect(page.getByText("پرسش‌های کلاسی")).toBeVisible();
  await expect(page.getByText("خیلی خوب").first()).toBeVisible();
});
