import { existsSync } from "node:fs";
import { mkdir, rename, rm } from "node:fs/promises";
import { join } from "node:path";
import { idOf, keepFile } from "./files";
import { enter, mediaFolderOf, type Publication, writeRegistry } from "./registry";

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
  const next = `${folder}.next`;
  await rm(next, { recursive: true, force: true });
  await mkdir(next, { recursive: true });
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
  await rename(next, folder);
  return folder;
}
