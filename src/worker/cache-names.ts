/** The names of the caches that the service worker and the pages share, so nothing else may be imported here. */

/** Followed by the build id of the worker that fills it. */
export const SHELL_CACHE_PREFIX = "dv-shell-";

const MEDIA_CACHE = "dv-media-v1";
const MEDIA_SHADOWS_CACHE = "dv-media-shadows-v1";

/** The media files, then one integrity record for each of them. */
export function mediaCacheKeys(): [files: string, shadows: string] {
  return [MEDIA_CACHE, MEDIA_SHADOWS_CACHE];
}

/** The host of the media store. Without the setting no address is taken for one of its files. */
export const CDN_HOSTNAME = hostOf(import.meta.env.NEXT_PUBLIC_ASSET_CDN_BASE_URL);

function hostOf(address: unknown): string {
  return typeof address === "string" && URL.canParse(address) ? new URL(address).hostname : "";
}
