import { createHash } from "node:crypto";
import { createReadStream } from "node:fs";
import { access, constants, mkdir, open, rm, stat, statfs } from "node:fs/promises";
import { join } from "node:path";
import { pipeline } from "node:stream/promises";
import { tooLargeError } from "../body";
import { CallError } from "../errors";

/** The database lies on the same disk and needs it more. */
const FREE_BYTES = 1024 ** 3;
const PIECE_BYTES = 1024 ** 2;

/** What the devices have encrypted lies in files, named by the backups' ids. Nothing here looks into them. */
const folderOf = (dataDir: string) => join(dataDir, "backups");
const fileOf = (dataDir: string, id: string) => join(folderOf(dataDir), id);

export async function hasRoomForBackups(dataDir: string): Promise<boolean> {
  const folder = folderOf(dataDir);
  try {
    await mkdir(folder, { recursive: true });
    await access(folder, constants.W_OK);
    const { bavail, bsize } = await statfs(folder);
    return bavail * bsize >= FREE_BYTES;
  } catch {
    return false;
  }
}

/** Afterwards the whole body is on the disk, or nothing of it. A container that is there is never written over. */
export async function writeContainer(
  dataDir: string,
  id: string,
  body: ReadableStream<Uint8Array> | null,
  maxBytes: number,
) {
  const path = fileOf(dataDir, id);
  const file = await open(path, "wx");
  try {
    let size = 0;
    for await (const piece of body ?? []) {
      size += piece.length;
      if (size > maxBytes) throw tooLargeError();
      // Forgotten meanwhile. It would go on taking room until its end.
      if ((await file.stat()).nlink === 0) throw addressExpiredError();
      await file.writeFile(piece);
    }
    await file.sync();
  } catch (error) {
    await rm(path, { force: true });
    throw error;
  } finally {
    await file.close();
  }
}

export const addressExpiredError = () =>
  new CallError(403, "address_expired", "مهلت این نشانی گذشته است. دوباره تلاش کن.");

/** Undefined when it isn't there. */
export async function measureContainer(dataDir: string, id: string) {
  const path = fileOf(dataDir, id);
  const found = await stat(path).catch(() => undefined);
  if (!found) return undefined;
  const hash = createHash("sha256");
  await pipeline(createReadStream(path), hash);
  return { sizeBytes: found.size, checksum: hash.digest("hex") };
}

/** Opened anew for each piece, so that a phone whose network breaks off leaves no file open. */
export function readContainer(dataDir: string, id: string): ReadableStream<Uint8Array> {
  let position = 0;
  return new ReadableStream({
    async pull(controller) {
      const file = await open(fileOf(dataDir, id));
      try {
        const { buffer, bytesRead } = await file.read(Buffer.alloc(PIECE_BYTES), 0, PIECE_BYTES, position);
        position += bytesRead;
        if (bytesRead > 0) controller.enqueue(buffer.subarray(0, bytesRead));
        if (bytesRead < PIECE_BYTES) controller.close();
      } finally {
        await file.close();
      }
    },
  });
}

export const removeContainer = (dataDir: string, id: string) => rm(fileOf(dataDir, id), { force: true });
