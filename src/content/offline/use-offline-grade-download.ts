import { useRef, useState } from "react";
import { assetCacheService } from "@/content/media/cache/asset-cache-service";
import { type GradeDownloadEstimate, NO_OFFLINE_DOWNLOAD } from "@/content/media/cache/grade-download";
import { isWebCacheAvailable } from "@/content/media/cache/web-media-cache";
import { errorSentence } from "@/shell/error-sentence";
import type { AssetRegistryEntry } from "@/store/repositories/asset-registry";

interface DownloadState {
  status: "idle" | "estimating" | "confirming" | "downloading" | "done" | "cancelled" | "error";
  estimate?: GradeDownloadEstimate;
  /** The files that this download has stored. */
  doneCount: number;
  currentAsset?: AssetRegistryEntry;
  error?: string;
}

const IDLE: DownloadState = { status: "idle", doneCount: 0 };

/** The way of a grade's files onto the device. A download goes on when nobody looks any more. */
export function useOfflineGradeDownload(grade: number) {
  const [state, setState] = useState(IDLE);
  const isEstimating = useRef(false);
  /** Only the latest download is heard. */
  const latest = useRef<object>(undefined);
  const change = (changes: Partial<DownloadState>) => setState((old) => ({ ...old, ...changes }));

  async function openEstimate(): Promise<void> {
    if (!assetCacheService.isNative() && !isWebCacheAvailable()) {
      change({ status: "error", error: NO_OFFLINE_DOWNLOAD });
      return;
    }
    change({ status: "estimating", error: undefined });
    if (isEstimating.current) return;
    isEstimating.current = true;
    try {
      change({ status: "confirming", estimate: await assetCacheService.estimateGradeDownload(grade) });
    } catch (error) {
      change({ status: "error", error: errorSentence(error, "خطا در محاسبه حجم") });
    } finally {
      isEstimating.current = false;
    }
  }

  async function confirm(): Promise<void> {
    const run = {};
    latest.current = run;
    const changeIfLatest = (next: (old: DownloadState) => Partial<DownloadState>) => {
      if (latest.current === run) setState((old) => ({ ...old, ...next(old) }));
    };
    const end = (changes: Partial<DownloadState>) =>
      changeIfLatest(({ status }) => (status === "downloading" ? changes : {}));

    change({ status: "downloading", doneCount: 0, currentAsset: undefined });
    let failedCount = 0;
    try {
      await assetCacheService.downloadGrade(grade, (_done, _total, currentAsset, { stored, failed }) => {
        failedCount = failed;
        changeIfLatest(() => ({ doneCount: stored, currentAsset }));
      });
      end(failedCount > 0 ? { status: "error", error: "خطا در دانلود" } : { status: "done" });
    } catch (error) {
      end({ status: "error", error: errorSentence(error, "خطا در دانلود") });
    }
  }

  function cancel(): void {
    assetCacheService.cancelGradeDownload();
    change({ status: "cancelled" });
  }

  function reset(): void {
    latest.current = undefined;
    setState(IDLE);
  }

  return { ...state, openEstimate, confirm, cancel, reset };
}
