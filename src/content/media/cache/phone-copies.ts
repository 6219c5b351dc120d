import { arrayBufferToBase64 } from "@/platform/base64";
import { type PhonePath, phoneFiles } from "@/platform/files";
import { sha256 } from "@/platform/sha256";
import type { AssetCacheEntry, CacheScheduling } from "@/store/core/records";
import type { AssetRegistryEntry } from "@/store/repositories/asset-registry";
import { repositories } from "@/store/repositories/repositories";
import { getOrCreateEntry, isStored, recordCopy, recordFailure } from "./copy-rows";
import { fetchWithRetry, readBytes, refusal } from "./fetch-media";
import { networkUrl } from "./media-address";
import { inTurn } from "./one-download";

const PATIENCE_MS = 20_000;
const RANGE_BYTES = 2 * 1024 * 1024;

export const inAppData = (path: string): PhonePath => ({ folder: "data", path });

/** The registry comes from outside, and nothing in it may lead out of the folder. */
export async function assetCachePath(
  { type, hash }: Pick<AssetRegistryEntry, "type" | "hash">,
  ending: string,
): Promise<string> {
  const name = /^[\w-]+$/.test(hash) ? hash : await sha256(new TextEncoder().encode(hash));
  return `asset-cache/${type}/${name}.${/^[a-z0-9]+$/i.test(ending) ? ending : "bin"}`;
}

/** What stands after the last dot of the last part. */
const endingOf = (storageKey: string) => /\.([^./]+)$/.exec(storageKey)?.[1] ?? "";

/** For files that are written whole. A failure stands in the row. */
export function downloadFully(
  asset: AssetRegistryEntry,
  scheduling: CacheScheduling,
): Promise<AssetCacheEntry> {
  const download = async () => {
    const row = await getOrCreateEntry(asset, scheduling);
    if (isStored(row)) return row;
    try {
      const response = await fetchWithRetry(networkUrl(asset));
      if (!response.ok) throw refusal("دانلود ناموفق", response);
      const bytes = await readBytes(response);
      const path = await assetCachePath(asset, endingOf(asset.storageKey));
      await phoneFiles.write(inAppData(path), { base64: arrayBufferToBase64(bytes) });
      return await recordCopy(row, path, bytes.byteLength);
    } catch (error) {
      return recordFailure(row, error);
    }
  };
  return inTurn(asset.hash, download, PATIENCE_MS);
}

/** A film comes in ranges, so that no phone has to hold it whole. A failure stands in the row and is thrown. */
export function downloadVideoChunks(asset: AssetRegistryEntry, scheduling: CacheScheduling): Promise<void> {
  return inTurn(asset.hash, async () => {
    const row = await getOrCreateEntry(asset, scheduling);
    if (isStored(row)) return;
    const path = await assetCachePath(asset, endingOf(asset.storageKey));
    try {
      await repositories.assetCacheEntry.update({ id: row.id, status: "downloading" });
      await recordCopy(row, path, await fetchRanges(asset, row, inAppData(path)));
    } catch (error) {
      await removePart(path);
      await recordFailure(row, error);
      throw error;
    }
  });
}

/** For a download that begins anew after its failure. On a full phone the part would keep the room that her records need. */
export async function removePart(path: string): Promise<void> {
  await phoneFiles.remove(inAppData(path)).catch(() => undefined);
}

/** Always from the start: the first range takes the place of whatever an earlier try has left. Gives the film's size. */
async function fetchRanges(
  asset: AssetRegistryEntry,
  row: AssetCacheEntry,
  file: PhonePath,
): Promise<number> {
  let size = asset.sizeBytes;
  let offset = 0;
  do {
    const end = (size > 0 ? Math.min(offset + RANGE_BYTES, size) : RANGE_BYTES) - 1;
    const response = await fetchWithRetry(networkUrl(asset), {
      headers: { Range: `bytes=${offset}-${end}` },
    });
    // The whole film can only take the place of its first range.
    if (!response.ok || (offset > 0 && response.status !== 206)) {
      throw refusal("دانلود ویدیو ناموفق", response);
    }
    const bytes = await readBytes(response);
    const base64 = arrayBufferToBase64(bytes);
    if (offset === 0) await phoneFiles.write(file, { base64 });
    else await phoneFiles.append(file, base64);
    offset += bytes.byteLength;
    await repositories.assetCacheEntry.update({ id: row.id, bytesDownloaded: offset });
    if (response.status !== 206) return offset;
    if (!(size > 0)) size = announcedSize(response);
  } while (offset < size);
  return offset;
}

function announcedSize(response: Response): number {
  const [, size] = /\/(\d+)$/.exec(response.headers.get("content-range") ?? "") ?? [];
  if (!size) throw new Error("the film's size is unknown");
  return Number(size);
}
