import { arrayBufferToBase64 } from "@/platform/base64";
import { phoneFiles } from "@/platform/files";
import { isPhoneShell } from "@/platform/native";
import { errorSentence } from "@/shell/error-sentence";
import { rawFetch } from "@/shell/server/raw-fetch";
import type { AssetCacheEntry, CacheScheduling } from "@/store/core/records";
import type { AssetRegistryEntry } from "@/store/repositories/asset-registry";
import { repositories } from "@/store/repositories/repositories";
import { getOrCreateEntry, isStored, recordCopy, recordFailure } from "./copy-rows";
import { refusal } from "./fetch-media";
import { isDownloadableExternal, isExternalType } from "./media-address";
import type { ByteProgress, CacheExternalResult, ExternalDownloadState } from "./media-source";
import { inTurn } from "./one-download";
import { assetCachePath, inAppData, removePart } from "./phone-copies";

const WAIT_REPORT_MS = 250;

/** What ends the running download of a file. */
const externalAbortControllers = new Map<string, AbortController>();

type ExternalFile = AssetRegistryEntry & { externalUrl: string };

/** Stores a file of another host on the phone, or goes on with a paused one. Never rejects. */
export async function cacheExternalAsset(
  assetId: string,
  onProgress?: ByteProgress,
): Promise<CacheExternalResult> {
  if (!isPhoneShell()) return { ok: false, error: "فقط داخل اپ نصب‌شده کار می‌کند" };
  try {
    const asset = await repositories.assetRegistry.getById(assetId);
    if (!asset || !isExternalType(asset)) return { ok: false, error: "این نوع فایل قابل دانلود نیست" };
    if (!isDownloadableExternal(asset)) {
      return { ok: false, error: "این محتوا (embed code) از نظر فنی قابل دانلود نیست" };
    }
    const { status } = await downloadExternalFully(asset, "lazy", onProgress);
    return status === "paused" ? { ok: false, paused: true } : { ok: true };
  } catch (error) {
    return { ok: false, error: errorSentence(error, "دانلود ناموفق بود") };
  }
}

export async function pauseExternalDownload(assetId: string): Promise<void> {
  const asset = await repositories.assetRegistry.getById(assetId);
  if (asset) externalAbortControllers.get(asset.hash)?.abort();
}

/** Null but for a download that was paused or has failed. */
export async function getExternalDownloadState(assetId: string): Promise<ExternalDownloadState | null> {
  const asset = await repositories.assetRegistry.getById(assetId);
  const row = asset && (await repositories.assetCacheEntry.getByHash(asset.hash));
  if (row?.status !== "paused" && row?.status !== "error") return null;
  const { status, bytesDownloaded, totalBytes } = row;
  return { status, bytesDownloaded, totalBytes };
}

/** The row ends "complete" or "paused". A failure stands in it and is thrown. */
async function downloadExternalFully(
  asset: ExternalFile,
  scheduling: CacheScheduling,
  onProgress?: ByteProgress,
): Promise<AssetCacheEntry> {
  let isWaiting = true;
  // Whoever waits for somebody else's download sees how far it is.
  const watch = setInterval(async () => {
    const row = await repositories.assetCacheEntry.getByHash(asset.hash).catch(() => null);
    if (row && isWaiting) onProgress?.(row.bytesDownloaded, row.totalBytes || undefined);
  }, WAIT_REPORT_MS);
  return inTurn(asset.hash, async () => {
    isWaiting = false;
    clearInterval(watch);
    const abort = new AbortController();
    externalAbortControllers.set(asset.hash, abort);
    try {
      return await storeExternal(asset, scheduling, abort.signal, onProgress);
    } finally {
      externalAbortControllers.delete(asset.hash);
    }
  });
}

async function storeExternal(
  asset: ExternalFile,
  scheduling: CacheScheduling,
  signal: AbortSignal,
  onProgress?: ByteProgress,
): Promise<AssetCacheEntry> {
  const row = await getOrCreateEntry(asset, scheduling);
  if (isStored(row)) return row;
  const path = await assetCachePath(asset, endingOf(asset));
  try {
    return await recordCopy(row, path, await receive(asset, row, path, signal, onProgress));
  } catch (error) {
    if (signal.aborted) {
      return repositories.assetCacheEntry.update({ id: row.id, status: "paused", lastError: null });
    }
    await removePart(path);
    await recordFailure(row, error);
    throw error;
  }
}

/** Writes what comes as it comes, so a pause loses nothing. Gives the file's size. */
async function receive(
  { externalUrl, sizeBytes }: ExternalFile,
  row: AssetCacheEntry,
  path: string,
  signal: AbortSignal,
  onProgress?: ByteProgress,
): Promise<number> {
  const { id } = row;
  const offset = row.status === "paused" ? row.bytesDownloaded : 0;
  // Paused in the moment in which it was done.
  if (offset > 0 && offset === row.totalBytes) return offset;
  await repositories.assetCacheEntry.update({ id, status: "downloading" });
  const headers: HeadersInit = offset > 0 ? { Range: `bytes=${offset}-` } : {};
  const response = await rawFetch(externalUrl, { signal, headers });
  if (!response.ok) throw refusal("دانلود ناموفق", response);

  // A host that sends the whole file starts it over: the first bytes take the place of the old ones.
  const start = response.status === 206 ? offset : 0;
  const announced = announcedSize(response.headers, start);
  const total = sizeBytes > 0 ? sizeBytes : announced;
  let count = start;
  await repositories.assetCacheEntry.update({ id, bytesDownloaded: count, totalBytes: total });

  const reader = response.body?.getReader();
  for (;;) {
    const { done, value } = (await reader?.read()) ?? { done: true };
    if (done || !value) break;
    if (value.byteLength === 0) continue;
    const base64 = arrayBufferToBase64(value.slice().buffer);
    if (count === 0) await phoneFiles.write(inAppData(path), { base64 });
    else await phoneFiles.append(inAppData(path), base64);
    count += value.byteLength;
    await repositories.assetCacheEntry.update({ id, bytesDownloaded: count });
    onProgress?.(count, total);
  }
  if (count === start || (announced && count < announced)) throw new Error("incomplete answer");
  return count;
}

/** Of the whole file, when the answer begins at `start`. */
function announcedSize(headers: Headers, start: number): number | undefined {
  const [, size] = /\/(\d+)$/.exec(headers.get("content-range") ?? "") ?? [];
  if (size) return Number(size);
  const length = Number(headers.get("content-length"));
  return length > 0 ? start + length : undefined;
}

function endingOf({ type, externalUrl }: ExternalFile): string {
  const [path = ""] = externalUrl.split(/[?#]/);
  const [, ending] = /\.([a-z0-9]{1,5})$/i.exec(path) ?? [];
  return ending ?? (type === "external_audio" ? "mp3" : "mp4");
}
