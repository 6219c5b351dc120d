import { type ComponentProps, useState } from "react";
import { expect, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import { fixClock } from "@/testing/clock";
import { render } from "@/testing/render";
import { PersianDatePicker } from "./persian-date-picker";

type Options = Partial<ComponentProps<typeof PersianDatePicker>>;

function Field({ value: first = "", onChange, ...rest }: Options) {
  const [value, setValue] = useState(first);
  return (
    <PersianDatePicker
      label="تاریخ"
      value={value}
      onChange={(next) => {
        setValue(next);
        onChange?.(next);
      }}
      {...rest}
    />
  );
}

const button = (name: string) => page.getByRole("button", { name, exact: true });
const trigger = () => page.getByRole("button", { name: /^تاریخ/ });
const days = () => page.getByRole("group").getByRole("button");

test.each([
  // The first is a leap year.
  { value: "2025-03-20", title: "اسفند ۱۴۰۳", head: "چ", count: 30 },
  { value: "2027-03-20", title: "اسفند ۱۴۰۵", head: "ش", count: 29 },
  { value: "2026-03-21", title: "فروردین ۱۴۰۵", head: "ش", count: 31 },
  { value: "2026-05-22", title: "خرداد ۱۴۰۵", head: "ج", count: 31 },
])("$title begins under $head and has $count days", async ({ value, title, head, count }) => {
  render(<Field value={value} />);
  await trigger().click();
  await expect.element(page.getByText(title, { exact: true })).toBeVisible();
  expect(days().elements()).toHaveLength(count);
  const left = (element: Element) => Math.round(element.getBoundingClientRect().left);
  expect(left(button("۱").element())).toBe(left(page.getByText(head, { exact: true }).element()));
});

test("months turn over the year's end, and a chosen day closes the calendar", async () => {
  fixClock("2027-03-10T12:00:00+03:30");
  const onChange = vi.fn();
  render(<Field onChange={onChange} />);
  await trigger().click();
  await expect.element(page.getByText("اسفند ۱۴۰۵")).toBeVisible();
  await button("ماه بعد").click();
  await expect.element(page.getByText("فروردین ۱۴۰۶")).toBeVisible();
  await button("ماه قبل").click();
  await button("۲۹").click();
  expect(onChange).toHaveBeenCalledWith("2027-03-20");
  await expect.element(page.getByRole("dialog")).not.toBeInTheDocument();
  await expect.element(trigger()).toHaveTextContent("۲۹ اسفند ۱۴۰۵");
});

test("the first and the last allowed day can be chosen, the days around them can't", async () => {
  const onChange = vi.fn();
  render(<Field value="2026-11-09" min="2026-11-05" max="2026-11-09" onChange={onChange} />);
  await trigger().click();
  const isDisabled = (day: string) => button(day).element().ariaDisabled === "true";
  expect(["۱۳", "۱۴", "۱۸", "۱۹"].map(isDisabled)).toEqual([true, false, false, true]);
  await button("۱۳").click({ force: true });
  expect(onChange).not.toHaveBeenCalled();
  await button("۱۴").click();
  expect(onChange).toHaveBeenCalledWith("2026-11-05");
});

test("a day can be picked by keyboard alone, from right to left and into the next month", async () => {
  fixClock("2026-11-20T12:00:00+03:30");
  const onChange = vi.fn();
  render(<Field onChange={onChange} />);
  await userEvent.keyboard("{Tab}{Enter}");
  await expect.element(button("۲۹")).toHaveFocus();
  await userEvent.keyboard("{ArrowLeft}");
  await expect.element(button("۳۰")).toHaveFocus();
  await userEvent.keyboard("{ArrowLeft}");
  await expect.element(page.getByText("آذر ۱۴۰۵")).toBeVisible();
  await expect.element(button("۱")).toHaveFocus();
  await userEvent.keyboard("{ArrowDown}{Enter}");
  expect(onChange).toHaveBeenCalledWith("2026-11-29");
  await expect.element(trigger()).toHaveFocus();
});

test("clearing empties the field, also one that holds no real date, and opens nothing", async () => {
  const onChange = vi.fn();
  render(<Field value="2026-00-10" onChange={onChange} placeholder="انتخاب نشده" />);
  await expect.element(trigger()).toHaveTextContent("انتخاب نشده");
  await button("پاک کردن تاریخ").click();
  expect(onChange).toHaveBeenCalledWith("");
  await expect.element(button("پاک کردن تاریخ")).not.toBeInTheDocument();
  expect(page.getByRole("dialog").elements()).toEqual([]);
});

test("the month last shown stays for the next opening without a date", async () => {
  fixClock("2026-11-20T12:00:00+03:30");
  render(<Field />);
  await trigger().click();
  await button("ماه بعد").click();
  await button("بستن").click();
  await expect.element(page.getByRole("dialog")).not.toBeInTheDocument();
  await trigger().click();
  await expect.element(page.getByText("آذر ۱۴۰۵")).toBeVisible();
});

test("with year lists a birthdate is a few taps away", async () => {
  fixClock("2026-03-21T12:00:00+03:30");
  render(<Field yearSelect />);
  await trigger().click();
  await button("سال: ۱۴۰۵").click();
  const years = page.getByRole("dialog", { name: "سال" }).getByRole("button", { name: /^۱/ });
  await expect.element(years.first()).toHaveTextContent("۱۴۰۵");
  expect(years.elements()).toHaveLength(26);
  await button("۱۳۹۵").click();
  await button("ماه: فروردین").click();
  await button("مهر").click();
  await button("۱۲").click();
  await expect.element(trigger()).toHaveTextContent("۱۲ مهر ۱۳۹۵");
});

test("a caller who holds the calendar shut hears the press and decides", async () => {
  const onOpenChange = vi.fn();
  render(<Field open={false} onOpenChange={onOpenChange} />);
  await trigger().click();
  expect(onOpenChange).toHaveBeenCalledExactlyOnceWith(true);
  expect(page.getByRole("dialog").elements()).toEqual([]);
});
