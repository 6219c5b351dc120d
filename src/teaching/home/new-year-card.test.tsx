import { expect, test } from "vitest";
import { page } from "vitest/browser";
import { freshDatabase } from "@/testing/database";
import { render } from "@/testing/render";
import { seedClassroom } from "@/testing/seed";
import { NewYearCard } from "./new-year-card";

freshDatabase();

test("classes of last year are invited to the new one, until she puts the card away", async () => {
  await seedClassroom({ name: "سوم الف", yearStart: 1404 });
  const { rerender } = render(<NewYearCard today="2026-10-07" />);
  await expect.element(page.getByRole("link", { name: /^سال تحصیلی ۱۴۰۵-۱۴۰۶ را شروع کن/ })).toBeVisible();
  await expect.element(page.getByText(/^«سوم الف» به سال تازه برود/)).toBeVisible();
  await seedClassroom({ name: "سوم ب", yearStart: 1404 });
  await expect.element(page.getByText(/^۲ کلاس به سال تازه بروند/)).toBeVisible();
  await page.getByRole("button", { name: "بستن" }).click();
  await expect.element(page.getByRole("link")).not.toBeInTheDocument();
  rerender(null);
  rerender(<NewYearCard today="2026-10-07" />);
  await expect.element(page.getByRole("link")).not.toBeInTheDocument();
});

test("after the middle of Mehr nobody is invited any more", async () => {
  await seedClassroom({ yearStart: 1404 });
  const { container } = render(<NewYearCard today="2026-10-08" />);
  await expect.poll(() => container.textContent).toBe("");
});
