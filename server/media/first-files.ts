import { existsSync } from "node:fs";
import { chmod, mkdir, mkdtemp, readdir, rename, rm, stat } from "node:fs/promises";
import { join } from "node:path";
import type { Services } from "../services";
import { idOf, keepFile } from "./files";
import { enter, mediaFolderOf, type Publication, writeRegistry } from "./registry";

const DAY = 24 * 60 * 60 * 1000;
const DRAFT = ".media-";

/** Of the folder `sample`, with what they show. The pages they are made from lie in `sources`. */
const FIRST_FILES: Record<string, string> = {
  "zarb-chaharta.mp3": "ضرب برای شمارش چهارتا چهارتا تا ۴۰",
  "taqaron-karbarg.pdf": "کاربرگ: نیمه‌ی دیگر را رنگ کن",
  "olguha-azmoon.pdf": "آزمون الگوها، با پاسخ‌ها",
  "goruh-khoraki.png": "پنج گروه خوراکی",
  "arzesh-raqam.png": "ارزش هر رقم در ۳۴۵۲",
  "chahar-raqami-azmoon.html": "آزمون عددهای چهاررقمی",
  "se-halat-made.png": "سه حالت ماده",
  "divar-kasr.png": "دیوار کسر",
  "charkhe-ab.png": "چرخه‌ی آب",
  "charkhe-ab-film.mp4": "فیلم چرخه‌ی آب",
};

/** A server without media begins with those that the project brings along, for grade 3. Gives the media folder. */
export async function openMediaFolder(dataDir: string, samples = "server/media/sample"): Promise<string> {
  const folder = mediaFolderOf(dataDir);
  if (existsSync(folder)) return folder;
  // Filled beside its place: half a folder would count as the operator's own.
  await mkdir(dataDir, { recursive: true });
  const next = await mkdtemp(join(dataDir, DRAFT));
  await chmod(next, 0o755);
  const publications: Publication[] = [];
  for (const [name, description] of Object.entries(FIRST_FILES))
    publications.push({
      id: idOf(name),
      source: await keepFile(next, join(samples, name)),
      grades: [3],
      description,
    });
  writeRegistry(next, []);
  enter(next, publications);
  await rename(next, folder).catch(async (error) => {
    await rm(next, { recursive: true, force: true });
    // Another server, started at the same moment, was faster.
    if (!existsSync(folder)) throw error;
  });
  return folder;
}

/** What the daily clean-up does for media: copies and folders that a killed program left half done. */
export async function removeMediaDrafts({ dataDir }: Pick<Services, "dataDir">) {
  const places = [
    [dataDir, DRAFT],
    [join(mediaFolderOf(dataDir), "assets"), "."],
  ] as const;
  for (const [folder, start] of places) {
    const names = await readdir(folder).catch(() => []);
    for (const draft of names.filter((name) => name.startsWith(start)).map((name) => join(folder, name)))
      if (Date.now() - (await stat(draft)).mtimeMs > DAY) await rm(draft, { recursive: true, force: true });
  }
}
