import { readFile } from "node:fs/promises";
import { gzipSync } from "node:zlib";
import type { CDPSession, Page } from "playwright";

const ROUNDS = 7;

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

/** From the request of a document to the first heading on the page. */
export async function timeToHeading(page: Page, devtools: CDPSession, url: string): Promise<number> {
  await page.addInitScript(() => {
    const look = () => {
      if (document.querySelector("h1")?.textContent) performance.mark("filled");
      else requestAnimationFrame(look);
    };
    look();
  });
  const times: number[] = [];
  await page.goto(url);
  for (let round = 0; round < ROUNDS; round++) {
    await devtools.send("Emulation.setCPUThrottlingRate", { rate: 4 });
    await page.goto(url);
    await page.waitForFunction(() => performance.getEntriesByName("filled").length > 0);
    times.push(await page.evaluate(() => performance.getEntriesByName("filled")[0]?.startTime ?? 0));
  }
  return times.sort((a, b) => a - b)[Math.floor(ROUNDS / 2)] ?? 0;
}
