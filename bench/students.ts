import type { BrowserContext } from "playwright";
import { openSlowed, stopwatch } from "./stopwatch";

const LAST_ROW = "main li:nth-child(40)";
/** Stands in the search field as soon as there is something in it. */
const CLEAR = 'main [aria-label="پاک کردن جستجو"]';

/** In milliseconds: from a tap on the way to the students until all 40 are there, and from a key to its letter in the search field. */
export async function timeToStudents(
  browser: BrowserContext,
  origin: string,
): Promise<{ list: number; letter: number }> {
  const page = await openSlowed(browser, `${origin}/students`);
  const list = page.locator(LAST_ROW);
  await list.waitFor();
  const go = (name: string) => page.getByRole("link", { name, exact: true }).click();
  const goHome = async () => {
    await go("خانه");
    await page.waitForURL("**/home");
    await list.waitFor({ state: "detached" });
  };
  await goHome();
  const filled = await stopwatch(page, { act: () => go("کلاس"), until: LAST_ROW, undo: goHome });

  await go("کلاس");
  await page.getByRole("textbox", { name: "جستجو" }).focus();
  const letter = await stopwatch(page, {
    act: () => page.keyboard.press("a"),
    until: CLEAR,
    undo: () => page.keyboard.press("Backspace"),
  });
  await page.close();
  return { list: filled, letter };
}
