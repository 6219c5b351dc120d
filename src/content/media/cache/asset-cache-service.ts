import { phoneFiles } from "@/platform/files";
import { isPhoneShell } from "@/platform/native";
import { readOnline } from "@/platform/network";
import type { CacheScheduling } from "@/store/core/records";
import type { AssetRegistryEntry } from "@/store/repositories/asset-registry";
import { repositories } from "@/store/repositories/repositories";
import { ensureLocalFileForAction, prepareNamedFileForAction } from "./action-files";
import { isStored, touch } from "./copy-rows";
import { cacheExternalAsset, getExternalDownloadState, pauseExternalDownload } from "./external-download";
import { cancelGradeDownload, downloadGrade, estimateGradeDownload } from "./grade-download";
import { cdnUrlFor, isDownloadableExternal, isExternalType, networkUrl } from "./media-address";
import type { ResolvedMediaSource } from "./media-source";
import { isDownloading } from "./one-download";
import { downloadFully, downloadVideoChunks, inAppData } from "./phone-copies";
import { downloadFullyWeb, lookupWebMedia } from "./web-copies";
import { removeMedia } from "./web-media-cache";
import { withinLimit } from "./within-limit";

const SCREEN_LIMIT_MS = 8_000;

class AssetTimeoutError extends Error {
  override readonly name = "AssetTimeoutError";
  constructor() {
    super("زمان دریافت رسانه تمام شد");
  }
}

/** The one way to a media file: its copy on this device, which is made while there is a network, or its address there. */
export const assetCacheService = {
  isNative: isPhoneShell,

  /** Null where the file can't be had. Never rejects, and answers within eight seconds. */
  async ensureCached(assetId: string, scheduling: CacheScheduling): Promise<ResolvedMediaSource | null> {
    const work = resolveSource(assetId, scheduling);
    try {
      return await withinLimit(work, SCREEN_LIMIT_MS, () => new AssetTimeoutError());
    } catch (error) {
      if (error instanceof AssetTimeoutError) {
        // The download goes on and serves the next call; nobody will show what this one gets.
        work.then((late) => late && assetCacheService.releaseSource(late)).catch(() => undefined);
      } else console.error("[assetCache] ensureCached", assetId, error);
      return null;
    }
  },

  async prefetch(assetId: string): Promise<void> {
    const source = await assetCacheService.ensureCached(assetId, "proactive");
    if (source) assetCacheService.releaseSource(source);
  },

  /** An address in memory keeps its file there: whoever has got a source gives it back once nothing shows it. */
  releaseSource({ uri }: ResolvedMediaSource): void {
    if (uri.startsWith("blob:")) URL.revokeObjectURL(uri);
  },

  /** For a local source that fails to load or play: the next `ensureCached` fetches the file again. */
  async markBroken(assetId: string): Promise<void> {
    const asset = await repositories.assetRegistry.getById(assetId);
    const row = asset && (await repositories.assetCacheEntry.getByHash(asset.hash));
    if (!isStored(row)) return;
    await repositories.assetCacheEntry.update({
      id: row.id,
      status: "error",
      localPath: null,
      bytesDownloaded: 0,
      lastError: "فایل ذخیره‌شده باز نشد — باید دوباره دانلود شود",
    });
    if (asset && !isPhoneShell()) await removeMedia(cdnUrlFor(asset));
  },

  /** Null for an unknown file. Fails where no media host is known. */
  async getNetworkUrl(assetId: string): Promise<string | null> {
    const asset = await repositories.assetRegistry.getById(assetId);
    if (!asset) return null;
    return isExternalType(asset) ? (asset.externalUrl ?? null) : networkUrl(asset);
  },

  estimateGradeDownload,
  downloadGrade,
  cancelGradeDownload,

  ensureLocalFileForAction,
  prepareNamedFileForAction,
  cacheExternalAsset,
  pauseExternalDownload,
  getExternalDownloadState,
};

async function resolveSource(
  assetId: string,
  scheduling: CacheScheduling,
): Promise<ResolvedMediaSource | null> {
  const asset = await repositories.assetRegistry.getById(assetId);
  if (!asset) return null;
  if (isExternalType(asset)) return resolveExternal(asset);
  return isPhoneShell() ? resolveOnPhone(asset, scheduling) : resolveInBrowser(asset, scheduling);
}

/** Stored only when the teacher asks for it. */
async function resolveExternal(asset: AssetRegistryEntry): Promise<ResolvedMediaSource | null> {
  const { externalUrl } = asset;
  if (!externalUrl) return null;
  const remote = { uri: externalUrl, isLocal: false };
  if (!isPhoneShell() || !isDownloadableExternal(asset)) return remote;
  return (await phoneCopyOf(asset)) ?? ((await readOnline()) ? remote : null);
}

async function resolveInBrowser(
  asset: AssetRegistryEntry,
  scheduling: CacheScheduling,
): Promise<ResolvedMediaSource | null> {
  const stored = await lookupWebMedia(asset);
  if (stored) return inMemory(stored);
  if (!(await readOnline())) return null;
  const fetched = asset.type === "video" ? null : await downloadFullyWeb(asset, scheduling);
  return fetched ? inMemory(fetched) : { uri: networkUrl(asset), isLocal: false };
}

async function resolveOnPhone(
  asset: AssetRegistryEntry,
  scheduling: CacheScheduling,
): Promise<ResolvedMediaSource | null> {
  const stored = await phoneCopyOf(asset);
  if (stored) return stored;
  if (!(await readOnline())) return null;
  if (asset.type !== "video") {
    await downloadFully(asset, scheduling);
    return (await phoneCopyOf(asset)) ?? { uri: networkUrl(asset), isLocal: false };
  }
  // She watches it from the network while the copy is made.
  if (!isDownloading(asset.hash)) downloadVideoChunks(asset, scheduling).catch(() => undefined);
  return { uri: networkUrl(asset), isLocal: false };
}

async function phoneCopyOf({ hash }: AssetRegistryEntry): Promise<ResolvedMediaSource | null> {
  const row = await repositories.assetCacheEntry.getByHash(hash);
  if (!isStored(row)) return null;
  touch(row);
  return { uri: await phoneFiles.webAddress(inAppData(row.localPath)), isLocal: true };
}

const inMemory = (copy: Blob): ResolvedMediaSource => ({ uri: URL.createObjectURL(copy), isLocal: true });
