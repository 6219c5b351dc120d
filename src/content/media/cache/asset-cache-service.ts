import { isPhoneShell } from "@/platform/native";
import type { CacheScheduling } from "@/store/core/records";
import { repositories } from "@/store/repositories/repositories";
import { MEDIA_BASE_URL } from "@/worker/cache-names";
import type {
  ByteProgress,
  CacheExternalResult,
  ExternalDownloadState,
  ResolvedMediaSource,
} from "./media-source";

/** The one way to a media file. As long as nothing is stored on the device, all of them come from the network. */
export const assetCacheService = {
  isNative: isPhoneShell,

  /** Null where the file can't be had. Never rejects, and answers within eight seconds. */
  async ensureCached(assetId: string, _scheduling: CacheScheduling): Promise<ResolvedMediaSource | null> {
    const uri = await assetCacheService.getNetworkUrl(assetId).catch(() => null);
    return uri ? { uri, isLocal: false } : null;
  },

  async prefetch(assetId: string): Promise<void> {
    await assetCacheService.ensureCached(assetId, "proactive");
  },

  /** An address in memory keeps its file there: whoever has got a source gives it back once nothing shows it. */
  releaseSource({ uri }: ResolvedMediaSource): void {
    if (uri.startsWith("blob:")) URL.revokeObjectURL(uri);
  },

  /** For a local source that fails to load or play: the next `ensureCached` fetches the file again. */
  async markBroken(_assetId: string): Promise<void> {},

  /** Null for an unknown file. Fails where no media host is known. */
  async getNetworkUrl(assetId: string): Promise<string | null> {
    const asset = await repositories.assetRegistry.getById(assetId);
    if (!asset) return null;
    if (asset.type === "external_video" || asset.type === "external_audio") return asset.externalUrl ?? null;
    return `${MEDIA_BASE_URL}/${asset.storageKey}`;
  },

  /** Phone: the file store's own address, for the share sheet and the albums. Null in a browser. A film that can't be fetched rejects. */
  async ensureLocalFileForAction(_assetId: string): Promise<string | null> {
    return null;
  },

  /** Phone: a copy that is named after its caption. Null in a browser, for an external file, and where it can't be had. */
  async prepareNamedFileForAction(_assetId: string, _name: string): Promise<string | null> {
    return null;
  },

  /** Phone: stores an external file, or goes on with a paused one. Never rejects. */
  async cacheExternalAsset(_assetId: string, _onProgress?: ByteProgress): Promise<CacheExternalResult> {
    return { ok: false, error: "فقط داخل اپ نصب‌شده کار می‌کند" };
  },

  async pauseExternalDownload(_assetId: string): Promise<void> {},

  async getExternalDownloadState(_assetId: string): Promise<ExternalDownloadState | null> {
    return null;
  },
};
