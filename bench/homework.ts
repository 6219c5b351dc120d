import type { BrowserContext } from "playwright";
import { goTo, openFullClass } from "./full-class";
import { startClockAt, stopwatch } from "./stopwatch";

/** The last lessons of the seeded year: nearly all homework is over. */
const LATE_IN_MAY = Date.parse("2027-05-24T12:00:00+03:30");

interface HomeworkTimes {
  list: number;
  over: number;
  subjects: number;
}

/** In the class with a full year of everything, in milliseconds: from each tap to the first card, or to the form's subjects. */
export async function timeToHomework(browser: BrowserContext, origin: string): Promise<HomeworkTimes> {
  const page = await openFullClass(browser, origin);
  await startClockAt(page, LATE_IN_MAY);
  await page.reload();

  const list = await stopwatch(page, {
    act: () => goTo(page, "/reports/homework"),
    until: '[aria-label^="حذف تکلیف"]',
    undo: () => page.getByRole("link", { name: "خانه", exact: true }).click(),
  });

  await goTo(page, "/reports/homework");
  const over = await stopwatch(page, {
    act: () => page.getByRole("tab", { name: "تمام‌شده" }).click(),
    until: "main .badge-destructive",
    undo: () => page.getByRole("tab", { name: "فعلی" }).click(),
  });
  const subjects = await stopwatch(page, {
    act: () => page.getByRole("button", { name: "تکلیف", exact: true }).click(),
    until: '[role="dialog"] li button',
    undo: () => page.getByRole("dialog").getByRole("button", { name: "بستن" }).click(),
  });
  await page.close();
  return { list, over, subjects };
}
