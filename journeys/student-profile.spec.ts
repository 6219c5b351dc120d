import type { Page } from "@playwright/test";
import { expect, test } from "./journey";
import { killPage } from "./kill-page";

test.use({ hasTouch: true });

const button = (page: Page, name: string) => page.getByRole("button", { name, exact: true });
const events = (page: Page) =>
  page
    .locator("section")
    .filter({ has: page.getByRole("heading", { name: "رویدادهای اخیر" }) })
    .getByRole("listitem");

test("what a teacher records about a student outlives a killed page", async ({ page, seeder }) => {
  const id = await seeder.evaluate(async ({ seedClassroom, seedStudents, seedAttendance }) => {
    const classroom = await seedClassroom();
    const [student] = await seedStudents(classroom, 1, { firstName: "ستایش", lastName: "اسدی" });
    if (!student) throw new Error("No student");
    await seedAttendance([student], ["2026-11-08"], [student.id]);
    return student.id;
  });
  await page.goto(`/student?id=${id}`);
  await button(page, "امتیاز مثبت").tap();
  await expect(button(page, "رفتار: ۱+ (۱ مثبت · ۰ منفی)")).toBeVisible();
  let shown = await killPage(page);

  const sheet = () => shown.getByRole("dialog");
  await shown.goto(`/student?id=${id}`);
  await expect(events(shown)).toHaveCount(2);
  await button(shown, "یادداشت جدید").tap();
  await sheet().getByRole("textbox").fill("عینک تازه گرفته؛ جایش جلوتر باشد.");
  await button(shown, "ثبت یادداشت").tap();
  await expect(events(shown).filter({ hasText: "عینک تازه گرفته" })).toBeVisible();
  shown = await killPage(shown);

  await shown.goto(`/student?id=${id}`);
  await expect(events(shown).filter({ hasText: "عینک تازه گرفته" })).toBeVisible();
  await button(shown, "جلسه با اولیا").tap();
  await sheet().getByRole("button", { name: "تاریخ جلسه" }).tap();
  await shown.getByRole("dialog").last().getByRole("button", { name: "۱۰", exact: true }).tap();
  await sheet().getByRole("textbox", { name: "موضوع جلسه" }).fill("تکلیف‌های ریاضی");
  await sheet().getByRole("textbox", { name: "نتیجه / تصمیم" }).fill("مرور هفتگی با پدر");
  await button(shown, "ثبت جلسه").tap();
  await expect(events(shown).filter({ hasText: "موضوع: تکلیف‌های ریاضی" })).toBeVisible();
  // The saved meeting must not come back as an empty form.
  await expect(sheet()).toHaveCount(0);

  await shown.getByRole("button", { name: /^غایب/ }).tap();
  await button(shown, "ثبت علت").tap();
  await button(shown, "موجه").tap();
  await button(shown, "ذخیره").tap();
  await expect(events(shown).filter({ hasText: "غایب (موجه)" })).toBeVisible();
  shown = await killPage(shown);

  await shown.goto(`/student?id=${id}`);
  await expect(events(shown)).toHaveCount(4);
  await expect(events(shown).filter({ hasText: "غایب (موجه)" })).toBeVisible();
});
