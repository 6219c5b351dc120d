import { TeacherError } from "@/store/core/teacher-error";
import type { AssetRegistryEntry } from "@/store/repositories/asset-registry";
import { CDN_HOSTNAME, MEDIA_BASE_URL } from "@/worker/cache-names";

export function networkUrl({ storageKey }: AssetRegistryEntry): string {
  if (!MEDIA_BASE_URL) {
    throw new TeacherError("آدرس CDN تنظیم نشده — متغیر محیطی NEXT_PUBLIC_ASSET_CDN_BASE_URL را تنظیم کن");
  }
  return `${MEDIA_BASE_URL}/${storageKey}`;
}

/** Names the file in the browser's cache, also where no media host is known: only its path counts. */
export function cdnUrlFor(asset: AssetRegistryEntry): string {
  return MEDIA_BASE_URL
    ? networkUrl(asset)
    : `https://${CDN_HOSTNAME || location.hostname}/${asset.storageKey}`;
}

export function isExternalType({ type }: AssetRegistryEntry): boolean {
  return type === "external_video" || type === "external_audio";
}

/** An embed code is shown as it is. */
export function isDownloadableExternal(
  asset: AssetRegistryEntry,
): asset is AssetRegistryEntry & { externalUrl: string } {
  const { externalUrl = "" } = asset;
  return isExternalType(asset) && externalUrl !== "" && !externalUrl.trim().startsWith("<");
}
