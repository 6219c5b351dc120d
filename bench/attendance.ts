import type { BrowserContext } from "playwright";
import { openSlowed, stopwatch } from "./stopwatch";

const FIRST_ABSENT = "main li:first-child [aria-label^='علت غیبت']";

/** From the thumb on a student's status to the picture that shows the next one, in a class of 40, in milliseconds. */
export async function timeToMark(browser: BrowserContext, origin: string): Promise<number> {
  const page = await openSlowed(browser, `${origin}/attendance/today`);
  const status = page.locator("main li").first().getByRole("button").last();
  await status.waitFor();
  const time = await stopwatch(page, {
    act: () => status.click(),
    until: FIRST_ABSENT,
    undo: async () => {
      await status.click();
      await status.click();
    },
  });
  await page.close();
  return time;
}
