import { spawn } from "node:child_process";
import { once } from "node:events";
import { readdirSync } from "node:fs";
import { fileURLToPath } from "node:url";
import { chromium } from "playwright";
import { findChromium } from "../../../scripts/chromium.mjs";

/**
 * Makes the files of the folder "sample" anew from the pages of this one: `node draw.mjs`, or only those that are named
 * after it. Films and sounds need ffmpeg.
 */
const FRAMES_PER_SECOND = 20;
const folder = fileURLToPath(new URL("./", import.meta.url));
const wanted = process.argv.slice(2);
const names = readdirSync(folder)
  .filter((name) => name.endsWith(".html"))
  .map((name) => name.replace(".html", ""))
  .filter((name) => wanted.length === 0 || wanted.includes(name));

const browser = await chromium.launch({ executablePath: findChromium() });
const page = await browser.newPage({ viewport: { width: 1200, height: 900 } });
for (const name of names) {
  await page.goto(`file://${folder}${name}.html`);
  await page.evaluate(() => document.fonts.ready);
  const sample = `${folder}../sample/${name}`;
  const has = async (kind) => (await page.locator(kind).count()) > 0;
  if (await has(".film")) await makeFilm(`${sample}.mp4`);
  else if (await has(".sound")) await makeSound(`${sample}.mp3`);
  else if (await has(".picture")) await page.screenshot({ path: `${sample}.png` });
  else await page.pdf({ path: `${sample}.pdf`, preferCSSPageSize: true, printBackground: true });
}
await browser.close();

/** The index stands in front, so that phones begin to play before they have it all. */
async function makeFilm(path) {
  const input = ["-f", "image2pipe", "-framerate", `${FRAMES_PER_SECOND}`];
  const video = ["-c:v", "libx264", "-preset", "veryslow", "-crf", "27", "-pix_fmt", "yuv420p"];
  const ffmpeg = openFfmpeg(input, [...video, "-vf", "scale=960:720", "-movflags", "+faststart", path]);
  const seconds = await page.evaluate("FILM.seconds");
  for (let frame = 0; frame < seconds * FRAMES_PER_SECOND; frame++) {
    await page.evaluate(`FILM.draw(${frame / FRAMES_PER_SECOND})`);
    ffmpeg.stdin.write(await page.screenshot());
  }
  ffmpeg.stdin.end();
  await once(ffmpeg, "close");
}

async function makeSound(path) {
  const samples = Int16Array.from(await page.evaluate("renderSound()"));
  const ffmpeg = openFfmpeg(["-f", "s16le", "-ar", "44100", "-ac", "1"], ["-b:a", "64k", path]);
  ffmpeg.stdin.end(Buffer.from(samples.buffer));
  await once(ffmpeg, "close");
}

function openFfmpeg(input, output) {
  return spawn("ffmpeg", ["-v", "error", ...input, "-i", "-", "-y", ...output], {
    stdio: ["pipe", "inherit", "inherit"],
  });
}
