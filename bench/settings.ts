import type { BrowserContext } from "playwright";
import { openSlowed, stopwatch } from "./stopwatch";

/** The twelfth class: by then the first tab is filled. */
const LAST_CLASS = '[data-settings-section="classroom-list"] li:nth-child(12)';
const HITS = "main search .card";

/** In milliseconds: from a tap on the way to the settings until their first tab is filled, and from a letter in their search to its hits. */
export async function timeToSettings(
  browser: BrowserContext,
  origin: string,
): Promise<{ tab: number; search: number }> {
  const page = await openSlowed(browser, `${origin}/settings`);
  const go = (name: string) => page.getByRole("link", { name, exact: true }).click();
  const lastClass = page.locator(LAST_CLASS);
  const goHome = async () => {
    await go("خانه");
    await lastClass.waitFor({ state: "detached" });
  };
  await lastClass.waitFor();
  await goHome();
  const tab = await stopwatch(page, { act: () => go("تنظیمات"), until: LAST_CLASS, undo: goHome });

  await go("تنظیمات");
  await page.getByLabel("جست‌وجو در تنظیمات").focus();
  const search = await stopwatch(page, {
    act: () => page.keyboard.press("c"),
    until: HITS,
    undo: () => page.keyboard.press("Backspace"),
  });
  await page.close();
  return { tab, search };
}
