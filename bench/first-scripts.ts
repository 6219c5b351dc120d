import { readFile } from "node:fs/promises";
import { gzipSync } from "node:zlib";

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
