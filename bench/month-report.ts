import type { BrowserContext } from "playwright";
import { goTo, openFullClass } from "./full-class";
import { startClockAt, stopwatch } from "./stopwatch";

/** By then every month of the seeded year has begun. */
const LATE_IN_MAY = Date.parse("2027-05-24T12:00:00+03:30");

/** In the class with a full year of everything, in milliseconds: from the last empty month to the first month's whole report. */
export async function timeToTurnMonth(browser: BrowserContext, origin: string): Promise<number> {
  const page = await openFullClass(browser, origin);
  await startClockAt(page, LATE_IN_MAY);
  await page.reload();
  await goTo(page, "/reports/teacher-month?month=1405-06");
  const time = await stopwatch(page, {
    act: () => page.getByRole("button", { name: "ماه بعد" }).click(),
    until: "main dl",
    undo: () => page.getByRole("button", { name: "ماه قبل" }).click(),
  });
  await page.close();
  return time;
}
