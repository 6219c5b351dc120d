import type { Page } from "@playwright/test";

/**
 * Ends the page's process at once, as a phone does that needs the memory: nothing in it runs any more. Other pages
 * of the browser, the seeder's too, may go with it. Gives an empty page of the same browser.
 */
export async function killPage(page: Page): Promise<Page> {
  const context = page.context();
  const devtools = await context.newCDPSession(page);
  const death = page.waitForEvent("crash");
  // The answer never comes.
  devtools.send("Page.crash").catch(() => {});
  await death;
  await page.close();
  return context.newPage();
}
