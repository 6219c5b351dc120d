import { beforeEach, expect, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import { getActiveClassroomId } from "@/shell/classroom/active-classroom";
import { db } from "@/store/core/db";
import { repositories } from "@/store/repositories/repositories";
import { fixClock } from "@/testing/clock";
import { freshDatabase } from "@/testing/database";
import { catchDownloads } from "@/testing/downloads";
import { installServer } from "@/testing/fake-server";
import { render } from "@/testing/render";
import { seedAttendance, seedClassroom, seedStudents } from "@/testing/seed";
import { readMonthSummaryCache } from "./month-summary-cache";
import { TeacherMonthReportPage } from "./teacher-month-page";

freshDatabase();
beforeEach(() => localStorage.clear());

/** 12 Aban 1405. */
const TODAY = "2026-11-03T08:00:00+03:30";

function open(query = "") {
  history.replaceState(null, "", `?${query}`);
  return render(<TeacherMonthReportPage />);
}

const button = (name: string) => page.getByRole("button", { name, exact: true });

test.each([
  ["the 3rd", "2026-10-25", "", "مهر ۱۴۰۵"],
  ["the 6th", "2026-10-28", "", "آبان ۱۴۰۵"],
  ["an earlier month asked for", "2026-10-28", "month=1404-02", "اردیبهشت ۱۴۰۴"],
  ["a month 13", "2026-10-28", "month=1404-13", "آبان ۱۴۰۵"],
  ["a month to come", "2026-10-28", "month=1405-09", "آبان ۱۴۰۵"],
])("opens with the right month: %s", async (_, today, query, title) => {
  fixClock(`${today}T08:00:00+03:30`);
  const { container } = open(query);
  await expect.poll(() => container.querySelector("[aria-live]")?.textContent).toBe(title);
  const isLast = title === "آبان ۱۴۰۵";
  expect(button("ماه بعد").element()).toHaveProperty("disabled", isLast);
});

test("shows a month of any classroom, and names nobody before it is asked to", async () => {
  fixClock(TODAY);
  const other = await seedClassroom({ name: "چهارم ب", isActive: false });
  const classroom = await seedClassroom({ name: "پنجم الف" });
  const [student] = await seedStudents(classroom, 1, { firstName: "نرگس", lastName: "ژیان" });
  if (!student) return expect.unreachable();
  await seedAttendance([student], ["2026-11-01"]);
  const note = { studentId: student.id, type: "negative", title: "بی‌نظمی", content: "" } as const;
  for (const date of ["2026-11-01", "2026-11-02", "2026-11-03"]) {
    await repositories.studentNote.create({ ...note, date: `${date}T08:00:00.000Z` });
  }

  open();
  await expect.element(page.getByText("در آبان تا امروز حضور کلاس ۱۰۰٪ بود.")).toBeVisible();
  await expect.element(page.getByText("نرگس ژیان")).not.toBeVisible();
  await userEvent.click(page.getByText("نشان دادن نام‌ها"));
  await expect.element(page.getByText("نرگس ژیان")).toBeVisible();

  await userEvent.click(page.getByText("چهارم ب"));
  await expect.element(page.getByText(/^آبان تازه شروع شده/)).toBeVisible();
  expect(await getActiveClassroomId()).toBe(classroom.id);
  expect(other.isActive).toBe(false);

  await userEvent.click(button("ماه قبل"));
  await expect.element(page.getByText("در مهر چیزی برای این کلاس ثبت نشده است.")).toBeVisible();
  await expect
    .element(page.getByRole("link", { name: "ثبت حضور امروز" }))
    .toHaveAttribute("href", "/attendance/today");
});

test("a report that can't be read says so, and another month is read afresh", async () => {
  fixClock(TODAY);
  await seedClassroom();
  const { getBetween } = repositories.attendance;
  repositories.attendance.getBetween = () => Promise.reject(new Error("The disk is broken."));
  try {
    open();
    await expect
      .element(page.getByRole("alert"))
      .toHaveTextContent("گزارش ساخته نشد؛ صفحه را دوباره باز کن.");
  } finally {
    repositories.attendance.getBetween = getBetween;
  }
  await userEvent.click(button("ماه قبل"));
  await expect.element(page.getByText("در مهر چیزی برای این کلاس ثبت نشده است.")).toBeVisible();
});

test("the model's words stay when a later attempt fails, and go into the file", async () => {
  fixClock(TODAY);
  vi.spyOn(console, "warn").mockImplementation(() => undefined);
  const server = installServer();
  const classroom = await seedClassroom();
  await seedAttendance(await seedStudents(classroom, 3), ["2026-11-01"]);
  const answer = (reply: object) =>
    server.answer("POST /ai/generate", () => ({ text: JSON.stringify(reply) }));

  open();
  answer({ strengths: ["حضور کامل بود."], suggestions: ["از ریاضی بپرس."], closing: "خسته نباشی." });
  await userEvent.click(button("نوشتن جمع‌بندی با AI"));
  await expect.element(page.getByText("حضور کامل بود.")).toBeVisible();
  await expect.element(page.getByText("نوشته‌شده با داده‌ی تا ۱۲ آبان")).toBeVisible();

  answer({ strengths: [], closing: "فقط پایان" });
  await userEvent.click(button("نوشتن دوباره"));
  await expect.element(page.getByText("پاسخ هوش مصنوعی ناقص بود. یک بار دیگر بزن.")).toBeVisible();
  await expect.element(page.getByText("حضور کامل بود.")).toBeVisible();
  expect(readMonthSummaryCache(classroom.id, "1405-08")?.result.closing).toBe("خسته نباشی.");

  const downloads = catchDownloads();
  await userEvent.click(button("ذخیره در گوشی"));
  await expect
    .element(page.getByText("فایل «dorvik-month-report-1405-08.pdf» دانلود شد."), { timeout: 20_000 })
    .toBeVisible();
  await userEvent.click(button("تصویر"));
  await userEvent.click(button("اشتراک‌گذاری"));
  await expect
    .element(page.getByText("فایل «dorvik-month-report-1405-08.jpg» دانلود شد."), { timeout: 20_000 })
    .toBeVisible();
  const [pdf, image] = await Promise.all(downloads.map(({ content }) => content));
  expect(new TextDecoder("latin1").decode(pdf?.bytes.slice(0, 8))).toBe("%PDF-1.4");
  expect([...(image?.bytes.slice(0, 2) ?? [])]).toEqual([0xff, 0xd8]);
  expect(await db.aiResults.count()).toBe(0);
});

test("a file goes on being made while she turns to another month, where she reads how it ended", async () => {
  fixClock(TODAY);
  const classroom = await seedClassroom();
  await seedAttendance(await seedStudents(classroom, 3), ["2026-10-05", "2026-11-01"]);
  let fail = (_: Error) => {};
  vi.spyOn(Image.prototype, "decode").mockReturnValueOnce(
    new Promise((_, reject) => {
      fail = reject;
    }),
  );
  open();
  await userEvent.click(button("ذخیره در گوشی"));
  await userEvent.click(button("ماه قبل"));
  await expect.element(button("اشتراک‌گذاری")).toBeDisabled();
  await expect.poll(() => vi.mocked(Image.prototype.decode).mock.calls.length).toBe(1);
  fail(new Error("out of memory"));
  const outcome = page.getByText("ذخیره‌ی فایل ناموفق بود؛ دوباره تلاش کن.");
  await expect.element(outcome).toBeVisible();
  await expect.element(button("اشتراک‌گذاری")).toBeEnabled();
  await userEvent.click(button("ماه بعد"));
  await expect.element(button("اشتراک‌گذاری")).toBeEnabled();
  await expect.element(outcome).not.toBeInTheDocument();
});
