import type { BrowserContext } from "playwright";
import { goTo, openFullClass } from "./full-class";
import { stopwatch } from "./stopwatch";

interface ReportTimes {
  card: number;
  period: number;
  pdf: number;
  history: number;
}

/** In the class with a full year of everything, in milliseconds. */
export async function timeToReports(browser: BrowserContext, origin: string): Promise<ReportTimes> {
  const page = await openFullClass(browser, origin);
  const goHome = () => page.getByRole("link", { name: "خانه", exact: true }).click();
  const history = await stopwatch(page, {
    act: () => goTo(page, "/reports/attendance"),
    until: 'main [aria-label="حذف این روز"]',
    undo: goHome,
  });
  const card = await stopwatch(page, {
    act: () => goTo(page, "/reports/report-card"),
    until: "main [data-rc-page]",
    undo: goHome,
  });

  await goTo(page, "/reports/report-card");
  const period = await stopwatch(page, {
    act: () => page.getByRole("tab", { name: "نوبت" }).click(),
    until: "main .chip",
    undo: () => page.getByRole("tab", { name: "ماه" }).click(),
  });
  const start = performance.now();
  await Promise.all([
    page.waitForEvent("download"),
    page.getByRole("button", { name: "ذخیره‌ی PDF" }).click(),
  ]);
  const pdf = performance.now() - start;
  await page.close();
  return { card, period, pdf, history };
}
