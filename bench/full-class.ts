import type { BrowserContext, Page } from "playwright";
import { openSlowed } from "./stopwatch";

/** The home page of the class with a full year of everything. */
export async function openFullClass(browser: BrowserContext, origin: string): Promise<Page> {
  const page = await openSlowed(browser, `${origin}/home`);
  await page.getByRole("button", { name: "تعویض کلاس" }).click();
  await page.getByRole("dialog").getByRole("button", { name: "کلاس 11" }).click();
  await page.getByRole("dialog").waitFor({ state: "detached" });
  return page;
}

/** As a tap on a link does, from wherever the page is. */
export function goTo(page: Page, address: string): Promise<void> {
  return page.evaluate((path) => {
    window.dispatchEvent(new PointerEvent("pointerdown"));
    history.pushState(null, "", path);
  }, address);
}
