import { createHash } from "node:crypto";
import { createReadStream } from "node:fs";
import { chmod, copyFile, mkdir, rename, rm, stat } from "node:fs/promises";
import { basename, extname, join } from "node:path";
import { pipeline } from "node:stream/promises";
import type { AssetType } from "@/store/core/records";
import type { Source } from "./registry";

interface FileType {
  type: AssetType;
  mimeType: string;
}

/** What teachers' phones can show and play, by the ending of a file's name. */
const FILE_TYPES: Record<string, FileType> = {
  ".jpg": { type: "image", mimeType: "image/jpeg" },
  ".jpeg": { type: "image", mimeType: "image/jpeg" },
  ".png": { type: "image", mimeType: "image/png" },
  ".webp": { type: "image", mimeType: "image/webp" },
  ".gif": { type: "image", mimeType: "image/gif" },
  ".svg": { type: "image", mimeType: "image/svg+xml" },
  ".mp4": { type: "video", mimeType: "video/mp4" },
  ".webm": { type: "video", mimeType: "video/webm" },
  ".mp3": { type: "audio", mimeType: "audio/mpeg" },
  ".m4a": { type: "audio", mimeType: "audio/mp4" },
  ".ogg": { type: "audio", mimeType: "audio/ogg" },
  ".wav": { type: "audio", mimeType: "audio/wav" },
  ".pdf": { type: "pdf", mimeType: "application/pdf" },
  ".html": { type: "interactive", mimeType: "text/html; charset=utf-8" },
};

export const KNOWN_ENDINGS = Object.keys(FILE_TYPES).join(", ");

export const endingOf = (path: string) => extname(path).toLowerCase();
export const idOf = (path: string) => basename(path, extname(path));
export const fileTypeOf = (path: string) => FILE_TYPES[endingOf(path)];

/** Copies a file to its place in the media folder, under the name of its content. */
export async function keepFile(folder: string, path: string): Promise<Source> {
  const fileType = fileTypeOf(path);
  if (!fileType) throw new Error(`${path} is of no known type.`);
  const assets = join(folder, "assets");
  const copy = join(assets, `.${process.pid}`);
  if (await mkdir(assets, { recursive: true })) await chmod(assets, 0o755);
  try {
    await copyFile(path, copy);
    // The server reads it, whoever has published it under whatever rights.
    await chmod(copy, 0o644);
    // Of the copy: the file itself may be changing.
    const hash = createHash("sha256");
    await pipeline(createReadStream(copy), hash);
    const digest = hash.digest("hex");
    const name = `${digest}${endingOf(path)}`;
    const { size } = await stat(copy);
    await rename(copy, join(assets, name));
    return { ...fileType, hash: digest, storageKey: `assets/${name}`, sizeBytes: size };
  } finally {
    await rm(copy, { force: true });
  }
}
