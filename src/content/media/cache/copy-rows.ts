import { now } from "@/store/core/ids";
import type { AssetCacheEntry, CacheScheduling } from "@/store/core/records";
import type { AssetRegistryEntry } from "@/store/repositories/asset-registry";
import { repositories } from "@/store/repositories/repositories";

/** A copy that is there. */
type StoredCopy = AssetCacheEntry & { localPath: string };

export function isStored(row: AssetCacheEntry | null): row is StoredCopy {
  return row?.status === "complete" && row.localPath !== null;
}

export function getOrCreateEntry(
  { hash, id, type, sizeBytes }: AssetRegistryEntry,
  scheduling: CacheScheduling,
): Promise<AssetCacheEntry> {
  return repositories.assetCacheEntry.getOrCreate({
    hash,
    assetId: id,
    type,
    totalBytes: sizeBytes,
    scheduling,
  });
}

/** Nobody waits for it: a gallery's pictures shall show. */
export function touch({ id }: AssetCacheEntry): void {
  repositories.assetCacheEntry.update({ id, lastAccessedAt: now() }).catch(() => undefined);
}

export function recordCopy(
  { id }: AssetCacheEntry,
  localPath: string,
  bytesDownloaded: number,
): Promise<AssetCacheEntry> {
  return repositories.assetCacheEntry.update({
    id,
    status: "complete",
    localPath,
    bytesDownloaded,
    lastAccessedAt: now(),
  });
}

/** What another download has stored since this one began stays. */
export async function recordFailure(row: AssetCacheEntry, error: unknown): Promise<AssetCacheEntry> {
  const current = await repositories.assetCacheEntry.getById(row.id);
  if (isStored(current) && !isStored(row)) return current;
  const message = error instanceof Error ? error.message : "";
  return repositories.assetCacheEntry.update({
    id: row.id,
    status: "error",
    lastError: message || "خطای ناشناخته",
  });
}
