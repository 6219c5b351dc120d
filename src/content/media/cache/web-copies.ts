import type { CacheScheduling } from "@/store/core/records";
import type { AssetRegistryEntry } from "@/store/repositories/asset-registry";
import { repositories } from "@/store/repositories/repositories";
import { getOrCreateEntry, isStored, recordCopy, recordFailure, touch } from "./copy-rows";
import { fetchWithRetry, readBytes, refusal } from "./fetch-media";
import { cdnUrlFor, networkUrl } from "./media-address";
import { inTurn } from "./one-download";
import { lookupVerifiedMedia, storeVerifiedMedia } from "./web-media-cache";

const PATIENCE_MS = 20_000;

/** The browser's copy of a file. */
export async function lookupWebMedia(asset: AssetRegistryEntry): Promise<Blob | null> {
  const row = await repositories.assetCacheEntry.getByHash(asset.hash);
  if (!isStored(row)) return null;
  const copy = await lookupVerifiedMedia(cdnUrlFor(asset));
  if (copy) {
    touch(row);
    return copy.blob;
  }
  await recordFailure(row, new Error("کش مرورگر پاک شده بود — باید دوباره دانلود شود"));
  return null;
}

/** Downloads and stores a file, unless somebody has done so meanwhile. Null after a failure, which its row then tells. */
export function downloadFullyWeb(
  asset: AssetRegistryEntry,
  scheduling: CacheScheduling,
): Promise<Blob | null> {
  return inTurn(asset.hash, () => download(asset, scheduling), PATIENCE_MS);
}

async function download(asset: AssetRegistryEntry, scheduling: CacheScheduling): Promise<Blob | null> {
  const row = await getOrCreateEntry(asset, scheduling);
  const stored = await lookupWebMedia(asset);
  if (stored) return stored;
  try {
    // After a failure the browser's own cache isn't asked either: what can't be shown may lie there.
    const cache = row.status === "error" ? "reload" : "default";
    const response = await fetchWithRetry(networkUrl(asset), { cache });
    if (!response.ok) throw refusal("دانلود ناموفق", response);
    const bytes = await readBytes(response);
    const type = response.headers.get("content-type") ?? "application/octet-stream";
    await storeVerifiedMedia(cdnUrlFor(asset), bytes, type, response.headers.get("etag"));
    await recordCopy(row, asset.storageKey, bytes.byteLength);
    return new Blob([bytes], { type });
  } catch (error) {
    await recordFailure(row, error);
    return null;
  }
}
