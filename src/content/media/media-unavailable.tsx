import { CircleAlert, CloudAlert, type LucideIcon, WifiOff } from "lucide-react";
import { Button, Spinner } from "@/shell/controls/button";
import { cn } from "@/shell/controls/cn";
import { useOnlineStatus } from "@/shell/use-online-status";
import { toPersianText } from "@/store/rules/digits";

/** "missing": the catalogue doesn't know the file. "playback": the file itself can't be shown. */
export type MediaProblem = "missing" | "playback" | "unavailable";

const MISSING = "این پیوست از سمت ما هنوز بارگذاری نشده است. ما را در جریان بگذارید تا هرچه زودتر آماده شود.";
const OFFLINE = "این رسانه آفلاین در دسترس نیست — وقتی به اینترنت وصل شدی خودش می‌آید.";
const NOT_RECEIVED =
  "این رسانه دریافت نشد. یک بار دیگر تلاش کن؛ اگر باز نشد، از بخش «محتوای آفلاین» دانلودش کن.";
const BROKEN = {
  audio:
    "پخش این صوت ممکن نشد. مشکل از فایل صوتی است، نه از اینترنت شما. لطفاً از طریق پشتیبانی اطلاع دهید تا اصلاح شود.",
  image:
    "پخش این تصویر ممکن نشد. مشکل از فایل تصویر است، نه از اینترنت شما. لطفاً از طریق پشتیبانی اطلاع دهید تا اصلاح شود.",
  video:
    "پخش این ویدیو ممکن نشد. مشکل از فایل ویدیو است، نه از اینترنت شما. لطفاً از طریق پشتیبانی اطلاع دهید تا اصلاح شود.",
};

interface MediaUnavailableProps {
  caption: string;
  problem: MediaProblem;
  kind?: keyof typeof BROKEN;
  onRetry?: () => void;
  isRetrying?: boolean;
  className?: string;
}

/** Stands in the place of a file that can't be shown, and says why. */
export function MediaUnavailable(props: MediaUnavailableProps) {
  const { caption, problem, kind = "video", onRetry, isRetrying = false, className } = props;
  const isOnline = useOnlineStatus();
  const isRetryable = problem === "unavailable";
  const { icon: Icon, sentence } = noticeOf(problem, kind, isOnline);
  return (
    <div
      className={cn(
        "grid grid-cols-1 justify-items-start gap-1 rounded-md bg-muted px-3.5 py-3 text-sm",
        className,
      )}
    >
      <p className="flex max-w-full items-center gap-2 font-semibold text-foreground">
        {isRetryable && isRetrying ? <Spinner /> : <Icon aria-hidden className="size-4 flex-none" />}
        <span className="truncate">{toPersianText(caption || "رسانه")}</span>
      </p>
      <p className="text-muted-foreground">{isRetryable && isRetrying ? "در حال تلاش دوباره…" : sentence}</p>
      {isRetryable && !isRetrying && isOnline && onRetry && (
        <Button variant="quiet" size="xs" className="mt-1" onClick={onRetry}>
          تلاش دوباره
        </Button>
      )}
    </div>
  );
}

function noticeOf(
  problem: MediaProblem,
  kind: keyof typeof BROKEN,
  isOnline: boolean,
): { icon: LucideIcon; sentence: string } {
  if (problem === "missing") return { icon: CircleAlert, sentence: MISSING };
  if (problem === "playback") return { icon: CircleAlert, sentence: isOnline ? BROKEN[kind] : OFFLINE };
  return isOnline ? { icon: CloudAlert, sentence: NOT_RECEIVED } : { icon: WifiOff, sentence: OFFLINE };
}
