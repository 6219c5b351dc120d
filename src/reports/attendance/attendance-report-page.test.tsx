import { expect, test, vi } from "vitest";
import { page } from "vitest/browser";
import { ReadOnlyModeError } from "@/store/core/write-guards";
import { repositories } from "@/store/repositories/repositories";
import { freshDatabase } from "@/testing/database";
import { render } from "@/testing/render";
import { seedAttendance, seedClassroom, seedStudents } from "@/testing/seed";
import { AttendanceReportPage } from "./attendance-report-page";

freshDatabase();

const rows = () => page.getByRole("listitem");
const button = (name: string) => page.getByRole("button", { name, exact: true });

test("the days stand with their counts, the latest first, and a month shows only its own", async () => {
  const students = await seedStudents(await seedClassroom(), 3);
  // ۱۰ اسفند, ۵ فروردین and the same month a year before.
  await seedAttendance(students, ["2026-03-25", "2027-03-01", "2027-03-25"], [students[0]?.id ?? ""]);
  await seedAttendance(students, ["2027-03-27"]);
  render(<AttendanceReportPage />);
  await expect.element(rows().first()).toHaveTextContent("۷فروردینهمه حاضر۳ دانش‌آموز ثبت شد۳حاضر");
  await expect.element(rows().nth(1)).toHaveTextContent("۵فروردین۱ غایب۳ دانش‌آموز ثبت شد۲حاضر");
  const chips = page.getByRole("group", { name: "ماه" }).getByRole("button");
  expect(chips.elements().map((chip) => chip.textContent)).toEqual(["همه ماه‌ها", "اسفند", "فروردین"]);

  await button("فروردین").click();
  await expect.element(page.getByText("۳ جلسه")).toBeVisible();
  await button("پاک کردن فیلتر").click();
  await expect.element(page.getByText("۴ جلسه")).toBeVisible();
});

test("a day is deleted after a question, which stays when that fails", async () => {
  const students = await seedStudents(await seedClassroom(), 2);
  await seedAttendance(students, ["2026-11-08", "2026-11-09"]);
  render(<AttendanceReportPage />);
  await expect.element(page.getByText("۲ جلسه")).toBeVisible();
  await button("حذف این روز").first().click();
  await expect.element(page.getByRole("dialog")).toHaveTextContent("(دوشنبه ۱۸ آبان ۱۴۰۵)");

  vi.spyOn(repositories.attendance, "deleteByDate").mockRejectedValueOnce(
    new ReadOnlyModeError("attendance"),
  );
  await button("بله، حذف شود").click();
  await expect.element(page.getByRole("alert")).toHaveTextContent("خطا در حذف حضور و غیاب این روز");
  await button("بله، حذف شود").click();
  await expect.element(page.getByText("۱ جلسه")).toBeVisible();
  await expect.element(page.getByRole("dialog")).not.toBeInTheDocument();
  await expect.element(rows()).toHaveTextContent("۱۷آبان");
});
