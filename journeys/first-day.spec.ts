import type { Page } from "@playwright/test";
import { expect, test } from "./journey";
import { untilShellIsKept } from "./kept-shell";
import { killPage } from "./kill-page";
import { press, setUpThirdGrade } from "./wizard";

test.use({ serviceWorkers: "allow", hasTouch: true });

/** A Saturday, with lessons. */
const MORNING = new Date("2026-11-07T07:50:00+03:30");
const OFFICE_LIST = `کلاس,نام,نام خانوادگی,کد ملی,شماره دانش‌آموزی,تاریخ تولد (شمسی),نام ولی,شماره ولی,نیاز ویژه,وضعیت خانوادگی
سوم الف,علی,احمدی,,,,,۰۹۱۲۱۱۱۲۲۳۳,,
سوم الف,فاطمه,کریمی,,,,,09123334455,,
`;

/** The button that a thumb finds at the end of a student's line. */
const status = (page: Page, name: string) =>
  page
    .getByRole("dialog")
    .getByRole("listitem")
    .filter({ hasText: name })
    .getByRole("button", { name: /(حاضر|غایب|تأخیر)$/ });

const lessonCount = (page: Page) =>
  page.locator("dl > div").filter({ hasText: "درس امروز" }).getByRole("definition");

test("the first day: from an empty phone to the first attendance, and everything still there without a network", async ({
  page,
  connection,
}) => {
  await page.clock.setFixedTime(MORNING);
  await page.goto("/");
  await setUpThirdGrade(page, [
    ["مریم", "نادری"],
    ["رضا", "موسوی"],
  ]);
  await press(page, "شروع استفاده از دورویک معلم");
  await expect(page.getByRole("heading", { name: "صبح بخیر، سارا کریمی" })).toBeVisible();
  await expect(lessonCount(page)).toHaveText("۵");

  await page.getByRole("link", { name: "کلاس", exact: true }).click();
  await press(page, "فهرست دانش‌آموزان");
  await page.locator("input[type=file]").setInputFiles({
    name: "class.csv",
    mimeType: "text/csv",
    buffer: Buffer.from(OFFICE_LIST),
  });
  await press(page, "افزودن به کلاس «مهربانی»");
  await expect(page.getByText("۲ افزوده")).toBeVisible();
  await press(page, "بستن");
  await expect(page.getByRole("heading", { name: "دانش‌آموزان (۴)" })).toBeVisible();

  await page.getByRole("link", { name: "خانه" }).click();
  await page.getByRole("button", { name: /غیاب/ }).click();
  await status(page, "رضا موسوی").tap();
  await press(page, "ثبت حضور و غیاب");
  await expect(page.getByRole("dialog")).toHaveCount(0);
  await untilShellIsKept(page);

  connection.fail("refuse", "/");
  const next = await killPage(page);
  await next.clock.setFixedTime(MORNING);
  await next.goto("/home");
  await expect(lessonCount(next)).toHaveText("۵");
  await next.getByRole("button", { name: /غیاب/ }).click();
  await expect(status(next, "رضا موسوی")).toHaveText("غایب");
  await expect(status(next, "علی احمدی")).toHaveText("حاضر");
  await next.goto("/schedule");
  await expect(next.getByText("قرآن").first()).toBeVisible();
});
