import type { BrowserContext } from "playwright";
import { goTo, openFullClass } from "./full-class";
import { stopwatch } from "./stopwatch";

interface AssessmentTimes {
  questions: number;
  level: number;
  table: number;
}

/** In the class with a full year of everything, in milliseconds: to all students of a classroom question, to a level given, and to all tables of expectations. */
export async function timeToAssess(browser: BrowserContext, origin: string): Promise<AssessmentTimes> {
  const page = await openFullClass(browser, origin);
  const lastStudent = "main li:nth-child(40)";
  const questions = await stopwatch(page, {
    act: () => goTo(page, "/classroom-question"),
    until: lastStudent,
    undo: () => page.getByRole("link", { name: "خانه", exact: true }).click(),
  });

  await goTo(page, "/classroom-question");
  const good = page.locator("main li").nth(2).getByRole("button", { name: "خوب", exact: true });
  const level = await stopwatch(page, {
    act: () => good.click(),
    until: 'main li [aria-pressed="true"]',
    undo: () => good.click(),
  });

  await goTo(page, "/exam/new?chapter=1");
  const table = await stopwatch(page, {
    act: () => page.getByRole("radio", { name: "جدول انتظارات" }).click(),
    until: "main ol > li.card:nth-child(40)",
    undo: () => page.getByRole("radio", { name: "سطح کلی" }).click(),
  });
  await page.close();
  return { questions, level, table };
}
