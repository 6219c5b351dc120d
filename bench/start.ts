import { readFile } from "node:fs/promises";
import { gzipSync } from "node:zlib";
import type { Page } from "playwright";
import { median } from "./median";

const ROUNDS = 9;

/** The scripts that a document asks for before its first screen, packed. */
export async function firstScripts(
  folder: string,
  address: string,
): Promise<{ kilobytes: number; files: number }> {
  const html = await readFile(`${folder}${address}/index.html`, "utf8");
  const files = Array.from(html.matchAll(/(?:src|href)="(\/assets\/[^"]+\.js)"/g), ([, file]) => file);
  const packed = await Promise.all(
    files.map(async (file) => gzipSync(await readFile(`${folder}${file}`)).length),
  );
  return { kilobytes: packed.reduce((sum, size) => sum + size, 0) / 1024, files: files.length };
}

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
