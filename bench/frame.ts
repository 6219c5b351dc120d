import type { BrowserContext } from "playwright";
import { openSlowed, stopwatch } from "./stopwatch";

const SWITCHER = '[role="dialog"][data-state="open"]';
/** Only the page of an archived classroom has it. */
const NOTICE = 'main .banner[role="status"]';

/** The way to another classroom, in milliseconds: until the list begins to show, and from the choice to the new page. */
export async function timeToSwitch(
  browser: BrowserContext,
  home: string,
): Promise<{ sheet: number; classroom: number }> {
  const page = await openSlowed(browser, home);
  const chip = page.getByRole("button", { name: "تعویض کلاس" });
  const list = page.locator(SWITCHER);
  const close = async () => {
    await page.keyboard.press("Escape");
    await page.getByRole("dialog").waitFor({ state: "detached" });
  };
  // The list's script comes once the page has nothing else to do.
  await chip.click();
  await list.waitFor();
  await close();
  const sheet = await stopwatch(page, { act: () => chip.click(), until: SWITCHER, undo: close });

  const openEarlierYears = async () => {
    await chip.click();
    await list.getByRole("button", { expanded: false }).click();
  };
  await openEarlierYears();
  const classroom = await stopwatch(page, {
    act: () => list.getByRole("button", { name: "بایگانی" }).first().click(),
    until: NOTICE,
    undo: async () => {
      await page.getByRole("button", { name: "برو به" }).click();
      await page.locator(NOTICE).waitFor({ state: "detached" });
      await openEarlierYears();
    },
  });
  await page.close();
  return { sheet, classroom };
}
