/** The names and addresses that the service worker and the pages share, so nothing else may be imported here. */

/** Followed by the build id of the worker that fills it. */
export const SHELL_CACHE_PREFIX = "dv-shell-";

const MEDIA_CACHE = "dv-media-v1";
const MEDIA_SHADOWS_CACHE = "dv-media-shadows-v1";

/** The media files, then one integrity record for each of them. */
export function mediaCacheKeys(): [files: string, shadows: string] {
  return [MEDIA_CACHE, MEDIA_SHADOWS_CACHE];
}

/** The address before each media file's storage key, without a slash at its end; "" where no media are to be had. */
export const MEDIA_BASE_URL = mediaBaseUrl(import.meta.env.NEXT_PUBLIC_ASSET_CDN_BASE_URL, location);

/** Other addresses are never taken for media files. */
export const CDN_HOSTNAME = hostOf(MEDIA_BASE_URL);

/**
 * Without the setting, the server that the pages come from has its media on the next port. A reverse proxy and the
 * phone app hide its port.
 */
export function mediaBaseUrl(
  setting: string | undefined,
  { protocol, hostname, port }: Pick<Location, "protocol" | "hostname" | "port">,
): string {
  if (setting) return setting.replace(/\/$/, "");
  return port && `${protocol}//${hostname}:${Number(port) + 1}`;
}

/** The name under which a media file is kept, whatever host it comes from; other files of that host are never kept. */
export function webMediaKey(address: string): string | undefined {
  const path = parse(address)?.pathname ?? "";
  return /^\/(assets|content)\//.test(path) ? path : undefined;
}

function hostOf(address: string): string {
  return parse(address)?.hostname ?? "";
}

/** Older browsers lack `URL.canParse`, and the worker would not start in them. */
function parse(address: string): URL | undefined {
  try {
    return new URL(address);
  } catch {
    return undefined;
  }
}
