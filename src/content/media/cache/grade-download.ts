import { isPhoneShell } from "@/platform/native";
import type { AssetType, CacheScheduling } from "@/store/core/records";
import { TeacherError } from "@/store/core/teacher-error";
import type { AssetRegistryEntry } from "@/store/repositories/asset-registry";
import { repositories } from "@/store/repositories/repositories";
import { isStored } from "./copy-rows";
import { isExternalType } from "./media-address";
import { downloadFully, downloadVideoChunks } from "./phone-copies";
import { downloadFullyWeb, lookupWebMedia } from "./web-copies";
import { isWebCacheAvailable, readStorageBudget } from "./web-media-cache";

export const NO_OFFLINE_DOWNLOAD = "دانلود آفلاین در این مرورگر پشتیبانی نمی‌شود";

export interface GradeDownloadEstimate {
  totalCount: number;
  totalBytes: number;
  remainingCount: number;
  remainingBytes: number;
  byType: Record<AssetType, { count: number; bytes: number }>;
}

/** The files that this run has fetched, and those that it couldn't. */
interface GradeDownloadOutcome {
  stored: number;
  failed: number;
}

type GradeProgress = (
  done: number,
  total: number,
  asset: AssetRegistryEntry,
  outcome: GradeDownloadOutcome,
) => void;

/** Browsers never keep films. */
const isKeptHere = ({ type }: AssetRegistryEntry) => type !== "video" || isPhoneShell();

async function filesOf(grade: number): Promise<AssetRegistryEntry[]> {
  return (await repositories.assetRegistry.query({ grade })).filter((asset) => !isExternalType(asset));
}

/** What the offline download of a grade covers, and what of it is still missing. */
export async function estimateGradeDownload(grade: number): Promise<GradeDownloadEstimate> {
  await repositories.assetRegistry.refreshFromNetwork().catch(() => undefined);
  const assets = await filesOf(grade);
  const canKeep = isPhoneShell() || isWebCacheAvailable();
  const rows = canKeep ? await repositories.assetCacheEntry.getByStatus("complete") : [];
  const storedHashes = new Set(rows.map(({ hash }) => hash));

  const estimate: GradeDownloadEstimate = {
    totalCount: 0,
    totalBytes: 0,
    remainingCount: 0,
    remainingBytes: 0,
    byType: {
      image: { count: 0, bytes: 0 },
      video: { count: 0, bytes: 0 },
      audio: { count: 0, bytes: 0 },
      pdf: { count: 0, bytes: 0 },
      external_video: { count: 0, bytes: 0 },
      external_audio: { count: 0, bytes: 0 },
      interactive: { count: 0, bytes: 0 },
    },
  };
  for (const asset of assets) {
    const { type, sizeBytes, hash } = asset;
    estimate.totalCount += 1;
    estimate.totalBytes += sizeBytes;
    estimate.byType[type].count += 1;
    estimate.byType[type].bytes += sizeBytes;
    if (!isKeptHere(asset) || storedHashes.has(hash)) continue;
    estimate.remainingCount += 1;
    estimate.remainingBytes += sizeBytes;
  }
  return estimate;
}

interface Run {
  isCancelled: boolean;
}

/** Each has its own mark, so that a new one doesn't set a cancelled one going again. */
const runs = new Set<Run>();

/** The file in progress is finished. */
export function cancelGradeDownload(): void {
  for (const run of runs) run.isCancelled = true;
}

/** Fetches what is missing, one file after the other. A film that fails ends it; other failures are only counted. */
export async function downloadGrade(grade: number, onProgress?: GradeProgress): Promise<void> {
  if (!isPhoneShell() && !isWebCacheAvailable()) throw new TeacherError(NO_OFFLINE_DOWNLOAD);
  const run: Run = { isCancelled: false };
  runs.add(run);
  try {
    const assets = (await filesOf(grade)).filter(isKeptHere);
    if (!isPhoneShell()) await assertRoomFor(assets);
    const outcome: GradeDownloadOutcome = { stored: 0, failed: 0 };
    let done = 0;
    for (const asset of assets) {
      if (run.isCancelled) break;
      onProgress?.(done, assets.length, asset, { ...outcome });
      const result = await ensureFullyCachedBlocking(asset, "bulk");
      if (result !== "present") outcome[result] += 1;
      done += 1;
    }
    const last = assets[Math.min(done, assets.length - 1)];
    if (last) onProgress?.(done, assets.length, last, outcome);
  } finally {
    runs.delete(run);
  }
}

async function assertRoomFor(assets: readonly AssetRegistryEntry[]): Promise<void> {
  const budget = await readStorageBudget();
  // A browser that names no quota isn't full.
  if (!budget || budget.quotaBytes === 0) return;
  const needed = 1.1 * assets.reduce((sum, { sizeBytes }) => sum + sizeBytes, 0);
  if (budget.quotaBytes - budget.usageBytes < needed) {
    throw new TeacherError("فضای ذخیره‌سازی مرورگر کافی نیست — فایل‌های دانلودشده‌ی قدیمی مرورگر را پاک کن");
  }
}

/** Waits until there is a copy. Rejects only for a film. */
async function ensureFullyCachedBlocking(
  asset: AssetRegistryEntry,
  scheduling: CacheScheduling,
): Promise<"present" | "stored" | "failed"> {
  if (!isPhoneShell()) {
    if (await lookupWebMedia(asset)) return "present";
    return (await downloadFullyWeb(asset, scheduling)) ? "stored" : "failed";
  }
  if (isStored(await repositories.assetCacheEntry.getByHash(asset.hash))) return "present";
  if (asset.type === "video") {
    await downloadVideoChunks(asset, scheduling);
    return "stored";
  }
  return isStored(await downloadFully(asset, scheduling)) ? "stored" : "failed";
}
