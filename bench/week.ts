import type { BrowserContext } from "playwright";
import { openSlowed, stopwatch } from "./stopwatch";

/** From the tap on the tab of all classes to their week with its lessons, in milliseconds. */
export async function timeToAllClasses(browser: BrowserContext, origin: string): Promise<number> {
  const page = await openSlowed(browser, `${origin}/schedule`);
  const press = (name: string) => page.getByRole("tab", { name }).click();
  await press("این کلاس");
  const time = await stopwatch(page, {
    act: () => press("همه‌ی کلاس‌ها"),
    until: 'ul[aria-label="کلاس‌ها"] ~ div button',
    undo: () => press("این کلاس"),
  });
  await page.close();
  return time;
}
