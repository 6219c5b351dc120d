import type { BrowserContext } from "playwright";
import { goTo, openFullClass } from "./full-class";
import { stopwatch } from "./stopwatch";

/** Only a month with class questions or exams has a list. */
const RECORDS = "main section ul";

/** In the class with a full year of everything, in milliseconds: to another month of a student, and to the descriptive report of the class. */
export async function timeStudentReports(
  browser: BrowserContext,
  origin: string,
): Promise<{ month: number; standing: number }> {
  const page = await openFullClass(browser, origin);
  const standing = await stopwatch(page, {
    act: () => goTo(page, "/reports/descriptive"),
    until: "main li.card:nth-child(40)",
    undo: () => page.getByRole("link", { name: "خانه", exact: true }).click(),
  });

  await goTo(page, "/students");
  await page.locator("main li a").first().click();
  await page.getByRole("link", { name: "گزارش ماهانه", exact: true }).click();
  const turn = (name: "ماه قبل" | "ماه بعد") => page.getByRole("button", { name, exact: true }).click();
  const hasRecords = async () => {
    await page.getByRole("heading", { name: "رفتار", exact: true }).waitFor();
    return page.locator(RECORDS).first().isVisible();
  };
  // Back to the summer before the school year.
  while (await hasRecords()) await turn("ماه قبل");
  const month = await stopwatch(page, {
    act: () => turn("ماه بعد"),
    until: RECORDS,
    undo: () => turn("ماه قبل"),
  });
  await page.close();
  return { month, standing };
}
