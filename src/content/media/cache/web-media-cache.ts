import { currentTime } from "@/platform/clock";
import { hexOf } from "@/platform/sha256";
import { isRecord } from "@/store/rules/untrusted";
import { mediaCacheKeys, webMediaKey } from "@/worker/cache-names";

/** Stands beside each file. A copy that no longer matches its digest is thrown away. */
interface MediaShadowRecord {
  etag: string | null;
  /** SHA-384 in hexadecimal digits. */
  digest: string;
  /** Milliseconds since 1970. */
  storedAt: number;
}

export interface StorageBudget {
  usageBytes: number;
  quotaBytes: number;
}

const shadowKey = (key: string) => `/__shadow${key}`;

/** Browsers keep their cache storage from pages that come over plain http, as in a school's network. */
export function isWebCacheAvailable(): boolean {
  return "caches" in window && window.isSecureContext;
}

/** The file's copy if its bytes are still those that were stored. */
export async function lookupVerifiedMedia(
  address: string,
): Promise<{ blob: Blob; etag: string | null } | null> {
  const key = webMediaKey(address);
  if (!key || !isWebCacheAvailable()) return null;
  const { files, shadows } = await openCaches();
  const file = await files.match(key);
  if (!file) return null;

  const shadow = await readShadow(await shadows.match(shadowKey(key)));
  const bytes = await file.arrayBuffer();
  if (!shadow || (await sha384Hex(bytes)) !== shadow.digest) {
    await evict(key);
    return null;
  }
  const type = file.headers.get("content-type") ?? "application/octet-stream";
  return { blob: new Blob([bytes], { type }), etag: shadow.etag };
}

export async function storeVerifiedMedia(
  address: string,
  bytes: ArrayBuffer,
  type: string,
  etag: string | null,
): Promise<void> {
  const key = webMediaKey(address);
  if (!key || !isWebCacheAvailable()) return;
  const { files, shadows } = await openCaches();
  const headers = new Headers({ "content-type": type });
  if (etag !== null) headers.set("etag", etag);
  await files.put(key, new Response(bytes, { headers }));
  const record: MediaShadowRecord = {
    etag,
    digest: await sha384Hex(bytes),
    storedAt: currentTime().getTime(),
  };
  await shadows.put(
    shadowKey(key),
    new Response(JSON.stringify(record), { headers: { "content-type": "application/json" } }),
  );
}

/** For a copy that matches its digest and yet can't be shown: the service worker would go on answering with it. */
export async function removeMedia(address: string): Promise<void> {
  const key = webMediaKey(address);
  if (key && isWebCacheAvailable()) await evict(key);
}

/** Null where the browser tells nothing; a figure that it leaves out is 0. */
export async function readStorageBudget(): Promise<StorageBudget | null> {
  try {
    const { usage = 0, quota = 0 } = await navigator.storage.estimate();
    return { usageBytes: usage, quotaBytes: quota };
  } catch {
    return null;
  }
}

async function openCaches() {
  const [files, shadows] = await Promise.all(mediaCacheKeys().map((name) => caches.open(name)));
  if (!files || !shadows) throw new Error("There are no media caches.");
  return { files, shadows };
}

async function evict(key: string): Promise<void> {
  const { files, shadows } = await openCaches();
  await files.delete(key);
  await shadows.delete(shadowKey(key));
}

async function readShadow(response: Response | undefined): Promise<MediaShadowRecord | null> {
  const record: unknown = await response?.json().catch(() => null);
  if (!isRecord(record) || typeof record.digest !== "string") return null;
  const { digest, etag, storedAt } = record;
  return { digest, etag: typeof etag === "string" ? etag : null, storedAt: Number(storedAt) };
}

async function sha384Hex(bytes: ArrayBuffer): Promise<string> {
  return hexOf(await crypto.subtle.digest("SHA-384", bytes));
}
