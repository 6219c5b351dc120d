import { beforeEach, expect, test } from "vitest";
import { page } from "vitest/browser";
import { fixClock } from "@/testing/clock";
import { render } from "@/testing/render";
import { OccasionsCalendar } from "./occasions-calendar";
import { ScheduleCalendarSection } from "./schedule-calendar-section";

const button = (name: string | RegExp) => page.getByRole("button", { name, exact: true });
const day = (name: string) => page.getByRole("button", { name: new RegExp(`^روز ${name}( —|$)`) });
const text = (words: string) => page.getByText(words, { exact: true });

test("a day tells what it is", async () => {
  fixClock("2026-11-09T08:00:00+03:30");
  render(<OccasionsCalendar />);
  await expect.element(text("۱۸ آبان ۱۴۰۵ — امروز")).toBeVisible();
  // Autumn covers it, but a season is not worth a mention.
  await expect.element(text("مناسبتی ثبت نشده.")).toBeVisible();
  await expect.element(day("۱۸")).toHaveAccessibleName("روز ۱۸");

  await expect.element(day("۱۳")).toHaveAccessibleName("روز ۱۳ — روز دانش‌آموز");
  await day("۱۳").click();
  await expect.element(text("۱۳ آبان ۱۴۰۵")).toBeVisible();
  await expect.element(page.getByRole("listitem").filter({ hasText: "روز دانش‌آموز" })).toBeVisible();

  for (let turns = 0; turns < 3; turns++) await button("ماه بعد").click();
  await expect.element(text("بهمن ۱۴۰۵")).toBeVisible();
  await expect.element(text("۱۳ آبان ۱۴۰۵")).toBeVisible();
  expect(page.getByRole("button", { pressed: true }).elements()).toEqual([]);

  await day("۲۲").click();
  await expect.element(day("۲۲")).toHaveAccessibleName("روز ۲۲ — تعطیل: پیروزی انقلاب اسلامی");
  await expect.element(text("تعطیل رسمی: پیروزی انقلاب اسلامی")).toBeVisible();
  await expect.element(page.getByRole("listitem").filter({ hasText: "دهه فجر" })).toBeVisible();
});

test("a year without calendar data says so", async () => {
  fixClock("2029-11-09T08:00:00+03:30");
  render(<OccasionsCalendar />);
  await expect.element(text("برای این تاریخ داده‌ی تقویم موجود نیست.")).toBeVisible();
});

test("each day stands under its weekday", async () => {
  // Aban 1405 begins on a Friday, Azar on a Sunday.
  fixClock("2026-11-09T08:00:00+03:30");
  render(<OccasionsCalendar />);
  const left = (element: Element) => Math.round(element.getBoundingClientRect().left);
  const middle = (element: Element) => left(element) + Math.round(element.clientWidth / 2);
  expect(middle(day("۱").element())).toBeCloseTo(middle(text("ج").element()), -1);
  await button("ماه بعد").click();
  await expect.element(text("آذر ۱۴۰۵")).toBeVisible();
  expect(middle(day("۱").element())).toBeCloseTo(middle(text("ی").element()), -1);
});

test("the mark of today follows the day, the choice stays", async () => {
  fixClock("2026-11-09T23:50:00+03:30");
  render(<OccasionsCalendar />);
  await expect.element(day("۱۸")).toHaveAttribute("aria-current", "date");
  fixClock("2026-11-10T07:00:00+03:30");
  window.dispatchEvent(new Event("focus"));
  await expect.element(day("۱۹")).toHaveAttribute("aria-current", "date");
  await expect.element(text("۱۸ آبان ۱۴۰۵")).toBeVisible();
});

const PREFERENCE = "dorvik-schedule-calendar-pref";
const header = () => button("تقویم");

beforeEach(async () => {
  localStorage.removeItem(PREFERENCE);
  await page.viewport(390, 844);
});

test.each([
  { width: 390, isOpen: false, otherWidth: 1024, choice: "open" },
  { width: 1024, isOpen: true, otherWidth: 390, choice: "closed" },
])("at $width px the calendar starts open: $isOpen; the teacher's choice holds at any width", async (row) => {
  await page.viewport(row.width, 844);
  render(<ScheduleCalendarSection />);
  await expect.element(header()).toHaveAttribute("aria-expanded", String(row.isOpen));
  await header().click();
  expect(localStorage.getItem(PREFERENCE)).toBe(row.choice);
  await expect.element(header()).toHaveAttribute("aria-expanded", String(!row.isOpen));
  await page.viewport(row.otherWidth, 844);
  await expect.element(header()).toHaveAttribute("aria-expanded", String(!row.isOpen));
});

test("a folded calendar keeps its month, and another tab can open it", async () => {
  localStorage.setItem(PREFERENCE, "open");
  fixClock("2026-11-09T08:00:00+03:30");
  render(<ScheduleCalendarSection />);
  await button("ماه قبل").click();
  await header().click();
  await expect.element(text("مهر ۱۴۰۵")).not.toBeVisible();
  localStorage.setItem(PREFERENCE, "open");
  window.dispatchEvent(new StorageEvent("storage", { key: PREFERENCE, storageArea: localStorage }));
  await expect.element(text("مهر ۱۴۰۵")).toBeVisible();
});
