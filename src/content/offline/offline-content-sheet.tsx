import { CircleCheck, Download, TriangleAlert, X } from "lucide-react";
import { type ReactNode, useEffect, useEffectEvent } from "react";
import { assetCacheService } from "@/content/media/cache/asset-cache-service";
import { formatBytesFa } from "@/content/media/cache/format-bytes-fa";
import type { GradeDownloadEstimate } from "@/content/media/cache/grade-download";
import { Button, Spinner } from "@/shell/controls/button";
import { Notice } from "@/shell/controls/notice";
import { ProgressBar } from "@/shell/controls/progress-bar";
import { ResponsiveSheet } from "@/shell/controls/responsive-sheet";
import type { AssetType } from "@/store/core/records";
import { toPersianDigits } from "@/store/rules/digits";
import { useFreeSpace } from "./use-free-space";
import { useOfflineGradeDownload } from "./use-offline-grade-download";

const MANY_VIDEO_BYTES = 200 * 1024 ** 2;

const TYPE_LABELS: Partial<Record<AssetType, string>> = {
  image: "تصویر",
  video: "ویدیو",
  audio: "صوت",
  pdf: "PDF",
};

interface OfflineContentSheetProps {
  open: boolean;
  onClose: () => void;
  grade: number;
}

/** Fetches all media files of a grade for days without a network. */
export function OfflineContentSheet({ open, onClose, grade }: OfflineContentSheetProps) {
  const download = useOfflineGradeDownload(grade);
  const start = useEffectEvent(() => {
    download.reset();
    void download.openEstimate();
  });
  useEffect(() => {
    if (open) start();
  }, [open]);

  return (
    <ResponsiveSheet
      open={open}
      onClose={onClose}
      title={`دانلود محتوای آفلاین — پایه ${toPersianDigits(grade)}`}
      bodyClassName="grid min-h-44 content-center gap-3"
    >
      <DownloadStep {...download} onClose={onClose} />
    </ResponsiveSheet>
  );
}

type DownloadStepProps = ReturnType<typeof useOfflineGradeDownload> & { onClose: () => void };

function DownloadStep(props: DownloadStepProps) {
  const { status, estimate, doneCount, currentAsset, error, openEstimate, confirm, cancel, onClose } = props;
  const remaining = estimate?.remainingCount ?? 0;
  const close = (
    <Button variant="text" onClick={onClose}>
      بستن
    </Button>
  );
  switch (status) {
    case "idle":
      return null;
    case "estimating":
      return <Outcome mark={<Spinner className="size-8 text-primary-ink" />}>در حال بررسی محتوا...</Outcome>;
    case "confirming":
      if (!estimate) return null;
      return remaining === 0 ? (
        <NothingMissing estimate={estimate} />
      ) : (
        <Missing estimate={estimate} onConfirm={confirm} />
      );
    case "downloading":
      return (
        <>
          <ProgressBar label="دانلود محتوای آفلاین" value={doneCount} max={remaining} />
          <p>
            {toPersianDigits(doneCount)} از {toPersianDigits(remaining)} فایل دانلود شد
          </p>
          <p className="h-6 truncate text-muted-foreground text-sm">{currentAsset?.description}</p>
          <Button variant="secondary" size="lg" onClick={cancel}>
            <X />
            لغو دانلود
          </Button>
        </>
      );
    case "done":
      // Another tab or a gallery was quicker.
      if (doneCount === 0 && estimate) return <NothingMissing estimate={estimate} />;
      return (
        <Outcome mark={SUCCESS} action={close}>
          {toPersianDigits(doneCount)} فایل با موفقیت روی دستگاه ذخیره شد — حالا حتی بدون اینترنت هم در
          دسترس‌اند.
        </Outcome>
      );
    case "cancelled":
      return (
        <Outcome action={close}>
          دانلود لغو شد — {toPersianDigits(doneCount)} فایل قبل از لغو ذخیره شده بودند.
        </Outcome>
      );
    case "error":
      return (
        <Outcome
          mark={<TriangleAlert className="size-10 text-warning-mark" />}
          action={
            <Button variant="text" onClick={openEstimate}>
              تلاش دوباره
            </Button>
          }
        >
          {error}
        </Outcome>
      );
  }
}

const SUCCESS = <CircleCheck className="size-10 text-success" />;

interface OutcomeProps {
  mark?: ReactNode;
  action?: ReactNode;
  children: ReactNode;
}

function Outcome({ mark, action, children }: OutcomeProps) {
  return (
    <div className="grid justify-items-center gap-3 px-2 py-3 text-center">
      <span aria-hidden className="contents">
        {mark}
      </span>
      <p role="status">{children}</p>
      {action}
    </div>
  );
}

/** What a browser never keeps isn't stored, however little is missing. */
function NothingMissing({ estimate }: { estimate: GradeDownloadEstimate }) {
  const films = assetCacheService.isNative() ? 0 : estimate.byType.video.count;
  const stored = estimate.totalCount - films;
  if (estimate.totalCount === 0) return <Outcome>هنوز فایلی برای این پایه منتشر نشده است.</Outcome>;
  return (
    <div className="text-center">
      {stored > 0 && (
        <Outcome mark={SUCCESS}>
          همه‌ی {toPersianDigits(stored)} فایل این پایه از قبل روی دستگاه شما ذخیره است.
        </Outcome>
      )}
      <FilmsNeedNetwork estimate={estimate} />
    </div>
  );
}

function Missing({ estimate, onConfirm }: { estimate: GradeDownloadEstimate; onConfirm: () => void }) {
  const { remainingCount, remainingBytes, totalCount, byType } = estimate;
  const freeSpace = useFreeSpace();
  const types = Object.entries(byType).filter(([, { count }]) => count > 0);
  return (
    <>
      <p>
        {toPersianDigits(remainingCount)} فایل از مجموع {toPersianDigits(totalCount)} فایل این پایه هنوز
        دانلود نشده — حجم تقریبی: <b>{formatBytesFa(remainingBytes)}</b>
      </p>
      {!assetCacheService.isNative() && <p className="text-muted-foreground text-sm">{freeSpace ?? "…"}</p>}
      <ul className="grid gap-1.5 rounded-md bg-muted px-4 py-3 text-sm">
        {types.map(([type, { count, bytes }]) => (
          <li key={type} className="flex justify-between gap-3">
            <bdi className="font-semibold">{TYPE_LABELS[type as AssetType] ?? type}</bdi>
            <span>
              {toPersianDigits(count)} فایل — {formatBytesFa(bytes)}
            </span>
          </li>
        ))}
      </ul>
      <FilmsNeedNetwork estimate={estimate} />
      {byType.video.bytes > MANY_VIDEO_BYTES && (
        <Notice tone="warning" icon={TriangleAlert}>
          حجم ویدیوها زیاد است — بهتر است با اینترنت Wi-Fi این کار را انجام دهید.
        </Notice>
      )}
      <Button size="lg" onClick={onConfirm}>
        <Download />
        شروع دانلود
      </Button>
    </>
  );
}

function FilmsNeedNetwork({ estimate }: { estimate: GradeDownloadEstimate }) {
  if (assetCacheService.isNative() || estimate.byType.video.count === 0) return null;
  return <p className="text-muted-foreground text-sm">ویدیوها در مرورگر ذخیره نمی‌شوند و اینترنت می‌خواهند.</p>;
}
