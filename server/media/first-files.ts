import { existsSync } from "node:fs";
import { mkdir, rename, rm } from "node:fs/promises";
import { join } from "node:path";
import { idOf, keepFile } from "./files";
import { enter, mediaFolderOf, type Publication, writeRegistry } from "./registry";

/** Of the folder `sample`, in the order in which a grade's files are fetched. */
const FIRST_FILES: Record<string, string> = {};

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
