import { mkdtemp, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { chromium } from "playwright";
import { build } from "vite";
import { findChromium } from "../scripts/chromium.mjs";
import { listen } from "../server/listen";
import { openServer } from "../server/server";
import type { Bench } from "./page";
import { firstScripts, timeToHeading } from "./start";

declare const bench: Bench;

const SITE = "dist/web";
const folder = await mkdtemp(join(tmpdir(), "dorvik-bench-"));
const server = await openServer({ dataDir: join(folder, "data"), databaseUrl: undefined, siteDir: SITE });
const network = await listen(server.fetch, 0);
const origin = `http://localhost:${network.port}`;
// A profile on the disk, as a phone has it: a private window would keep the database in memory.
const browser = await chromium.launchPersistentContext(join(folder, "profile"), {
  executablePath: findChromium(),
  timezoneId: "Asia/Tehran",
  locale: "fa-IR",
  viewport: { width: 390, height: 844 },
});

try {
  const page = await browser.newPage();
  const devtools = await browser.newCDPSession(page);
  await page.route("**/bench", (route) =>
    route.fulfill({ contentType: "text/html", body: "<!doctype html><h1>Empty</h1>" }),
  );

  print(["", "limit", "measured", "floor"]);
  const scripts = await firstScripts(SITE, "/home");
  print(["scripts before the first screen, packed", "170 KB", `${scripts.kilobytes.toFixed(0)} KB`, ""]);
  const empty = await timeToHeading(page, devtools, `${origin}/bench`);
  const home = await timeToHeading(page, devtools, `${origin}/home`);
  print(["start to a filled first page", "600 ms", milliseconds(home), milliseconds(empty)]);

  await page.goto(`${origin}/bench`);
  await devtools.send("Emulation.setCPUThrottlingRate", { rate: 1 });
  await page.addScriptTag({ content: await scriptOf("bench/page.ts") });
  const rows = await page.evaluate(() => bench.prepare());
  await devtools.send("Emulation.setCPUThrottlingRate", { rate: 4 });
  for (let number = 0; number < rows; number++) {
    const { name, limit, time, floor } = await page.evaluate((row) => bench.measure(row), number);
    print([name, limit, milliseconds(time), floor === undefined ? "" : milliseconds(floor)]);
  }
} finally {
  await browser.close();
  await network.close();
  server.close();
  await rm(folder, { recursive: true, force: true });
}

function milliseconds(time: number): string {
  return `${time.toFixed(1)} ms`;
}

function print([name = "", ...figures]: string[]): void {
  console.log(name.padEnd(44) + figures.map((figure) => figure.padStart(13)).join(""));
}

/** The page's part of the bench as one script. */
async function scriptOf(entry: string): Promise<string> {
  const result = await build({
    configFile: false,
    publicDir: false,
    logLevel: "warn",
    resolve: { alias: { "@": join(process.cwd(), "src") } },
    build: { write: false, lib: { entry, formats: ["iife"], name: "benchPage" } },
  });
  const [bundle] = [result].flat();
  if (!bundle || !("output" in bundle)) throw new Error("The bench's script was not built.");
  return bundle.output[0].code;
}
