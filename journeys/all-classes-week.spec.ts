import { expect, test } from "./journey";

const CLASSES = ["الف", "ب", "ج", "د"].flatMap((letter) => [
  `هفتم ${letter}`,
  `هشتم ${letter}`,
  `نهم ${letter}`,
]);

test("a teacher of twelve classes settles a clash without a network", async ({ page, context, seeder }) => {
  // Each class has two lessons a week, one after the other, but "نهم د" shares its first with "هفتم الف".
  await seeder.evaluate(async ({ seedClassroom, seedLessons }, names) => {
    for (const [index, name] of names.entries()) {
      const grade = 7 + (index % 3);
      const classroom = await seedClassroom({ name, grade, isActive: index === 0 });
      const places = index === 11 ? [0, 23] : [2 * index, 2 * index + 1];
      const lessons = places.map((place) => ({
        dayOfWeek: Math.floor(place / 5) + 1,
        lessonOrder: (place % 5) + 1,
        subjectId: `subj_g${grade}_1`,
      }));
      await seedLessons(classroom, lessons);
    }
  }, CLASSES);
  await page.goto("/schedule");
  await expect(page.getByRole("list", { name: "کلاس‌ها" }).getByRole("listitem")).toHaveCount(12);
  await context.setOffline(true);

  const clash = page.getByText("تداخل", { exact: true });
  const lessons = page.getByRole("button", { name: /^نهم د/ });
  await expect(page.getByText(/^۱ تداخل/)).toBeVisible();
  await expect(clash).toHaveCount(1);
  await lessons.first().click();
  await page.getByRole("button", { name: "حذف این جلسه" }).click();
  await expect(clash).toHaveCount(0);
  await expect(lessons).toHaveCount(1);

  await page.getByRole("button", { name: "افزودن جلسه، چهارشنبه" }).click();
  await page.getByRole("radio", { name: "نهم د" }).click();
  await page.getByRole("radio", { name: "۵" }).click();
  await page.getByRole("radiogroup", { name: "درس" }).getByRole("radio").first().click();
  await page.getByRole("button", { name: "ذخیره" }).click();
  await expect(lessons).toHaveCount(2);

  await context.setOffline(false);
  await page.reload();
  await expect(lessons).toHaveCount(2);
  await expect(clash).toHaveCount(0);
});
