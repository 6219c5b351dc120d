import { readFile } from "node:fs/promises";
import type { BrowserContext } from "playwright";
import { goTo, openFullClass } from "./full-class";
import { CHAPTER_PICTURES } from "./seed-full-class";
import { stopwatch } from "./stopwatch";

/** Of the size that lesson plans come with: 1200 × 900. */
const PICTURE = "server/media/sample/se-halat-made.png";

interface ContentBankTimes {
  subjects: number;
  chapter: number;
  gallery: number;
  viewer: number;
}

/**
 * In the class with a full year of everything, in milliseconds: from the way there to the subjects, from a chapter to
 * its questions, from a tab to its twelve pictures, which lie on the device, and from one of them to the whole screen.
 */
export async function timeInContentBank(browser: BrowserContext, origin: string): Promise<ContentBankTimes> {
  await serveMedia(browser, origin);
  const page = await openFullClass(browser, origin);
  const subjects = await stopwatch(page, {
    act: () => goTo(page, "/content-bank/browse"),
    until: "main .grid-cols-2 button",
    undo: () => page.getByRole("link", { name: "خانه", exact: true }).click(),
  });

  await goTo(page, "/content-bank/browse");
  await page.getByRole("button", { name: "علوم" }).click();
  const chapter = await stopwatch(page, {
    act: () => page.getByRole("button", { name: "فصل ۱", exact: true }).click(),
    until: '[role="tabpanel"] ol li',
    undo: () => page.getByRole("button", { name: "تغییر فصل" }).click(),
  });

  await page.getByRole("button", { name: "فصل ۱", exact: true }).click();
  const gallery = await stopwatch(page, {
    act: () => page.getByRole("tab", { name: "آزمون مدادکاغذی" }).click(),
    until: `li:nth-child(${CHAPTER_PICTURES.length}) figure img`,
    undo: () => page.getByRole("tab", { name: "بانک سوالات" }).click(),
  });
  await page.getByRole("tab", { name: "آزمون مدادکاغذی" }).click();
  const viewer = await stopwatch(page, {
    act: () => page.locator("figure button").first().click(),
    until: '[role="dialog"] img',
    undo: () => page.keyboard.press("Escape"),
  });
  await page.close();
  return { subjects, chapter, gallery, viewer };
}

/** On the port beside the application's, as its own server does it. */
async function serveMedia(browser: BrowserContext, origin: string): Promise<void> {
  const picture = await readFile(PICTURE);
  const headers = { "Access-Control-Allow-Origin": "*" };
  const assets = CHAPTER_PICTURES.map(({ assetId }) => ({
    id: assetId,
    hash: assetId,
    type: "image",
    storageKey: `assets/${assetId}.png`,
    mimeType: "image/png",
    sizeBytes: picture.length,
    tags: [],
    grades: [],
    subjects: [],
  }));
  const { hostname, port } = new URL(origin);
  await browser.route(`http://${hostname}:${Number(port) + 1}/**`, (route) =>
    route.request().url().endsWith("/registry.json")
      ? route.fulfill({ headers, json: { formatVersion: 1, assets } })
      : route.fulfill({ headers, contentType: "image/png", body: picture }),
  );
}
