import { expect, test } from "./journey";

const ANALYSIS = `نقاط قوت:
- در کلاس خوب همکاری می‌کند
نیاز به کار:
- حضور منظم‌تر
روند:
مقایسه ممکن نیست.
پیشنهاد:
- پیگیری آرام غیبت`;

test("a student's month is analysed with the teacher's consent, corrected, and whole after she leaves at once", async ({
  page,
  model,
  seeder,
}) => {
  await page.clock.setFixedTime(new Date("2026-11-09T08:00:00+03:30"));
  await seeder.evaluate(async ({ seedClassroom, seedStudents, seedAttendance }) => {
    const students = await seedStudents(await seedClassroom(), 1, { firstName: "پریسا", lastName: "نادری" });
    await seedAttendance(students, ["2026-11-08"], [students[0]?.id ?? ""]);
  });
  model.says(ANALYSIS);
  await page.goto("/ai-hub");
  await page.getByRole("button", { name: /^خلاصه ماهانه/ }).click();
  await page.getByRole("button", { name: /^پریسا نادری/ }).click();
  await expect(page.getByText("۱ غیبت")).toBeVisible();
  await page.getByRole("button", { name: "تحلیل این ماه با AI" }).click();
  await page.getByRole("dialog").getByRole("checkbox").click();
  await page.getByRole("button", { name: "اجازه می‌دهم و ادامه" }).click();
  await expect(page.getByText("در کلاس خوب همکاری می‌کند")).toBeVisible();
  expect(model.prompts).toHaveLength(1);
  expect(model.prompts[0]).toContain("۱ روز ثبت‌شده: ۰ حاضر، ۱ غیبت، ۰ تأخیر");

  await page.getByRole("button", { name: "ویرایش" }).click();
  const field = page.getByRole("textbox", { name: "متن تحلیل" });
  await field.fill(`${ANALYSIS}\n- گفت‌وگو با مادرش`);
  await page.reload();
  await expect(page.getByRole("listitem").filter({ hasText: "گفت‌وگو با مادرش" })).toBeVisible();
});
