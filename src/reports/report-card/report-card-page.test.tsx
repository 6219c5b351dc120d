import { beforeEach, expect, test, vi } from "vitest";
import { page } from "vitest/browser";
import { repositories } from "@/store/repositories/repositories";
import { fixClock } from "@/testing/clock";
import { freshDatabase } from "@/testing/database";
import { catchDownloads } from "@/testing/downloads";
import { installPhone } from "@/testing/fake-phone";
import { render } from "@/testing/render";
import { seedClassroom, seedStudents, seedSubjects } from "@/testing/seed";
import { ReportCardPage } from "./report-card-page";

freshDatabase();
beforeEach(() => {
  fixClock("2026-11-09T08:00:00+03:30");
  history.replaceState(null, "", "/reports/report-card");
});

const heading = (name: string) => page.getByRole("heading", { name });
const button = (name: string) => page.getByRole("button", { name, exact: true });
const template = (name: string) =>
  page.getByRole("group", { name: "قالب کارنامه" }).getByRole("button", { name });

async function seedClass(grade: number, count: number) {
  const classroom = await seedClassroom({ grade });
  await seedSubjects(grade);
  return { classroom, students: await seedStudents(classroom, count) };
}

test("a whole class becomes one file, and a phone keeps the one of the class before", async () => {
  const phone = installPhone();
  await seedClass(5, 3);
  render(<ReportCardPage />);
  await expect.element(heading("PDF کل کلاس (۳ صفحه)")).toBeVisible();
  await expect.element(template("رنگی کودکانه")).toHaveAttribute("aria-pressed", "true");
  // Those of the previews would count, too.
  expect(document.querySelectorAll("h1")).toHaveLength(1);
  await expect.element(page.getByText("صفحه‌ی اول از ۳ صفحه — هر دانش‌آموز یک صفحه")).toBeVisible();
  for (const name of ["dorvik-report-card-1405-08-18.pdf", "dorvik-report-card-1405-08-18-2.pdf"]) {
    await button("ذخیره‌ی PDF").click();
    await expect.poll(() => phone.files.has(`documents/Dorvik/${name}`)).toBe(true);
    await expect.element(page.getByText("ذخیره شد در Documents/Dorvik")).toBeVisible();
  }
});

test("from a student's profile her own card comes first, and her file has her number", async () => {
  const downloads = catchDownloads();
  const { students } = await seedClass(5, 3);
  history.replaceState(null, "", `/reports/report-card?student=${students[0]?.id}`);
  render(<ReportCardPage />);
  await expect.element(heading("کارنامه‌ی این دانش‌آموز")).toBeVisible();
  await button("ذخیره‌ی تصویر").click();
  // By name, علی محمدی is the last of three.
  await expect
    .element(page.getByText("فایل با نام «dorvik-report-card-1405-08-18-03.png» دانلود شد."))
    .toBeVisible();
  expect(downloads).toHaveLength(1);
});

test("the class is named also while it is an archived one, which she finds again after another", async () => {
  await seedClassroom({ grade: 5, name: "پنجم امسال" });
  const old = await seedClassroom({ grade: 5, name: "پنجم پارسال", archivedAt: "2026-06-20T08:00:00.000Z" });
  await seedStudents(old, 2);
  render(<ReportCardPage />);
  await button("انتخاب کلاس: پنجم پارسال").click();
  await button("پنجم امسال").click();
  await button("انتخاب کلاس: پنجم امسال").click();
  await button("پنجم پارسال").click();
  await expect.element(heading("PDF کل کلاس (۲ صفحه)")).toBeVisible();
});

test("from last year's profile the page begins with last year's class", async () => {
  const old = await seedClassroom({ name: "چهارم", grade: 4, archivedAt: "2026-06-20T08:00:00.000Z" });
  const [student] = await seedStudents(old, 2);
  await seedClass(5, 3);
  history.replaceState(null, "", `/reports/report-card?student=${student?.id}`);
  render(<ReportCardPage />);
  await expect.element(button("انتخاب کلاس: چهارم")).toBeVisible();
  await expect.element(heading("کارنامه‌ی این دانش‌آموز")).toBeVisible();
});

test("another class waits for the file that is being made, and tells how it ended", async () => {
  await seedClassroom({ name: "پنجم ب", grade: 5 }).then((classroom) => seedStudents(classroom, 1));
  await seedClass(5, 2);
  let fail = (_: Error) => {};
  vi.spyOn(Image.prototype, "decode").mockReturnValueOnce(
    new Promise((_, reject) => {
      fail = reject;
    }),
  );
  render(<ReportCardPage />);
  await button("ذخیره‌ی PDF").click();
  await button("انتخاب کلاس: پنجم الف").click();
  await button("پنجم ب").click();
  await expect.element(heading("PDF کل کلاس (۱ صفحه)")).toBeVisible();
  await expect.element(button("اشتراک PDF")).toBeDisabled();
  fail(new Error("out of memory"));
  await expect.element(page.getByText("ساخت کارنامه ناموفق ماند؛ دوباره تلاش کن.")).toBeVisible();
  await expect.element(button("اشتراک PDF")).toBeEnabled();
});

test("whoever has no card in the class doesn't hide those of the others", async () => {
  await seedClass(5, 2);
  history.replaceState(null, "", "/reports/report-card?student=gone");
  render(<ReportCardPage />);
  await expect.element(heading("PDF کل کلاس (۲ صفحه)")).toBeVisible();
});

test("a secondary class has a sheet for each subject, and another class starts afresh", async () => {
  await seedClassroom({ name: "پنجم ب", grade: 5 }).then((classroom) => seedStudents(classroom, 1));
  await seedClass(7, 2);
  render(<ReportCardPage />);
  await expect.element(heading("کارنامه‌ی کل کلاس برای این درس")).toBeVisible();
  await expect.element(template("جدولی فشرده")).toHaveAttribute("aria-pressed", "true");
  await button("انتخاب درس: فارسی").click();
  await button("علوم").click();
  await expect.element(button("انتخاب درس: علوم")).toBeVisible();
  await template("رسمی ساده").click();

  await button("انتخاب کلاس: پنجم الف").click();
  await button("پنجم ب").click();
  await expect.element(heading("PDF کل کلاس (۱ صفحه)")).toBeVisible();
  await expect.element(template("رنگی کودکانه")).toHaveAttribute("aria-pressed", "true");
});

test("the period starts with this month, and follows what is chosen", async () => {
  await seedClass(5, 1);
  render(<ReportCardPage />);
  await expect.element(button("کدام ماه؟: آبان ۱۴۰۵")).toBeVisible();
  await page.getByRole("tab", { name: "نوبت" }).click();
  await expect.element(page.getByText("نوبت اول ۱۴۰۵-۱۴۰۶", { exact: true })).toBeVisible();
  await page.getByRole("tab", { name: "دلخواه" }).click();
  await page.getByLabelText("از", { exact: true }).fill("2026-10-01");
  await expect.element(page.getByText("۹ مهر ۱۴۰۵ تا ۱۸ آبان ۱۴۰۵", { exact: true })).toBeVisible();
  await page.getByLabelText("از", { exact: true }).fill("0026-10-01");
  await page.getByLabelText("از", { exact: true }).fill("");
  await expect.element(page.getByText("۹ مهر ۱۴۰۵ تا ۱۸ آبان ۱۴۰۵", { exact: true })).toBeVisible();
});

test("a share that she closes is no failure; a file that can't be made says so, and can be tried again", async () => {
  const phone = installPhone();
  phone.plugins.Share.share.mockRejectedValueOnce(new Error("Share canceled"));
  await seedClass(5, 1);
  render(<ReportCardPage />);
  await button("اشتراک PDF").click();
  await expect.element(page.getByText("اشتراک لغو شد؛ فایل موقت پاک شد.")).toBeVisible();

  vi.spyOn(Image.prototype, "decode").mockRejectedValueOnce(new Error("out of memory"));
  await button("اشتراک PDF").click();
  await expect.element(page.getByText("ساخت کارنامه ناموفق ماند؛ دوباره تلاش کن.")).toBeVisible();
  await button("اشتراک PDF").click();
  await expect.element(page.getByText("کارنامه ساخته شد و برگه‌ی اشتراک باز شد.")).toBeVisible();
});

test("a class without students, a class without subjects and a failed read each say what is the matter", async () => {
  const { classroom } = await seedClass(5, 0);
  const { rerender } = render(<ReportCardPage key="none" />);
  await expect.element(page.getByText("برای گرفتن کارنامه اول باید")).toBeVisible();

  await seedClassroom({ grade: 8 }).then((secondary) => seedStudents(secondary, 1));
  rerender(<ReportCardPage key="subjects" />);
  await expect.element(page.getByText("برای این کلاس درسی در «درس‌های من» نیست")).toBeVisible();
  await expect.element(button("ذخیره‌ی PDF")).toBeDisabled();
  await expect.element(button("ذخیره‌ی تصویر")).toBeDisabled();

  vi.spyOn(repositories.exam, "getByClassroom").mockRejectedValueOnce(
    new Error(`No exams of ${classroom.id}`),
  );
  rerender(<ReportCardPage key="failure" />);
  await expect.element(page.getByRole("alert")).toHaveTextContent("خطا در بارگذاری اطلاعات");
});

test("far down the class she sees why a student's file wasn't made", async () => {
  const files = vi.spyOn(URL, "createObjectURL").mockImplementation(() => {
    throw new Error("The disk is full.");
  });
  const { students } = await seedClass(5, 30);
  render(<ReportCardPage />);
  await page
    .getByRole("button", { name: /^PDF کارنامه‌ی/ })
    .nth(students.length - 1)
    .click();
  await expect.element(page.getByText("تحویل فایل ناموفق ماند؛ دوباره تلاش کن.").first()).toBeInViewport();
  files.mockRestore();
});
