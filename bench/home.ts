import type { BrowserContext } from "playwright";
import { openSlowed, startClockAt, stopwatch } from "./stopwatch";

/** A day with lessons and without a mark yet. */
const SATURDAY = Date.parse("2027-06-12T08:00:00+03:30");
/** The number of absent students, once there are any. */
const ABSENT = "main dl .text-destructive-foreground";

/** In a class of 40, in milliseconds: from a tap in the attendance sheet until the home page below counts it. */
export async function timeToCount(browser: BrowserContext, origin: string): Promise<number> {
  const page = await openSlowed(browser, `${origin}/bench`);
  await startClockAt(page, SATURDAY);
  await page.goto(`${origin}/home`);
  await page.getByRole("button", { name: /غیاب/ }).click();
  const sheet = page.getByRole("dialog");
  const status = sheet.getByRole("listitem").first().getByRole("button").last();
  // Once the day is saved, each further tap is stored by itself.
  await sheet.getByRole("button", { name: "ثبت حضور و غیاب" }).click();
  await sheet.waitFor({ state: "detached" });
  await page.getByRole("button", { name: /غیاب/ }).click();
  await status.waitFor();

  const time = await stopwatch(page, {
    act: () => status.click(),
    until: ABSENT,
    undo: async () => {
      await status.click();
      await status.click();
    },
  });
  await page.close();
  return time;
}
