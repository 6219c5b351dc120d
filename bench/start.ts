import type { Page } from "playwright";
import { median } from "./median";

const ROUNDS = 9;

/** From the request of a document to the first heading on the page, once everything it needs has been fetched before. */
export async function timeToHeading(page: Page, url: string): Promise<number> {
  await page.addInitScript(() => {
    const look = () => {
      if (document.querySelector("h1")?.textContent) console.debug("filled", performance.now());
      else requestAnimationFrame(look);
    };
    look();
  });
  const times: number[] = [];
  for (let round = 0; round <= ROUNDS; round++) {
    // Told by the page itself: every question from outside would cost it time.
    const told = page.waitForEvent("console", (message) => message.text().startsWith("filled"));
    await page.goto(url, { waitUntil: "commit" });
    times.push(Number((await told).text().split(" ")[1]));
    // The work after the first screen must not run into the next round.
    await page.waitForLoadState("networkidle");
  }
  return median(times.slice(1));
}
