import { expect, test, vi } from "vitest";
import { page } from "vitest/browser";
import { render } from "@/testing/render";
import { MonthReportCard } from "./month-report-card";

const titleOn = (today: string, monthHasData = vi.fn(async () => true)) => {
  const { container } = render(<MonthReportCard classroomId="c" today={today} monthHasData={monthHasData} />);
  return expect.poll(() => container.querySelector("a span span")?.textContent);
};

test.each([
  ["the 24th", "2026-11-15", undefined],
  ["the 25th", "2026-11-16", "آبان رو به پایان است"],
  ["the 1st of the next month", "2026-11-22", "گزارش آبان تو آماده است"],
  ["the 5th", "2026-11-26", "گزارش آبان تو آماده است"],
  ["the 6th", "2026-11-27", undefined],
  ["the first day of a year", "2027-03-21", "گزارش اسفند تو آماده است"],
])("on %s", async (_, today, title) => {
  await titleOn(today).toBe(title);
});

test("once a month is known to have a report, its card is there from the first picture", async () => {
  await titleOn("2027-01-21").toBe("گزارش دی تو آماده است");
  const { container } = render(
    <MonthReportCard classroomId="c" today="2027-01-22" monthHasData={async () => false} />,
  );
  expect(container.textContent).toContain("گزارش دی تو آماده است");
});

test("a month without records has no report, nor one that can't be read", async () => {
  const empty = vi.fn(async () => false);
  await titleOn("2026-12-22", empty).toBe(undefined);
  await expect.poll(() => empty.mock.calls).toEqual([["c", "1405-09"]]);
  const broken = vi.fn().mockRejectedValue(new Error("The disk is broken."));
  await titleOn("2026-12-23", broken).toBe(undefined);
  await expect.poll(() => broken.mock.calls.length).toBe(1);
  await expect.element(page.getByRole("link")).not.toBeInTheDocument();
});
