import { currentTime } from "@/platform/clock";
import { toPersianDigits } from "@/store/rules/digits";
import { retryMomentText } from "./sync-state-texts";

/** What a round tells when it did not end well. */
export interface FailedRestore {
  reason: string;
  retryAfterMs?: number | null;
  detail?: { http?: number; code?: string; scope?: string; limit?: number };
}

const NOTHING_LOST = "چیزی از دست نرفته است.";
const TEN_MINUTES = 600_000;

/** Why the account's records could not be brought to this device, and what to do about it. */
export function accountRestoreErrorText(failure: FailedRestore, now = currentTime().getTime()): string {
  return `${sentencesOf(failure, now)}${NOTHING_LOST}`;
}

function sentencesOf({ reason, retryAfterMs, detail }: FailedRestore, now: number): string {
  switch (reason) {
    case "rate_limited":
      if (detail?.scope === "full_pull_daily" || (retryAfterMs ?? 0) >= TEN_MINUTES) {
        const limit = detail?.limit === undefined ? "" : ` (سقف روزانه ${toPersianDigits(detail.limit)} بار)`;
        const when =
          retryAfterMs == null ? "چند ساعت دیگر" : `از ${retryMomentText(now + retryAfterMs, now)}`;
        return `امروز بیش از حد اطلاعات کامل این حساب گرفته شده است${limit}. ${when} دوباره امتحان کن؛ `;
      }
      return "درخواست‌ها پشت سر هم زیاد شد. یک دقیقه صبر کن و دوباره امتحان کن؛ ";
    case "token_expired":
    case "unauthorized":
    case "not_registered":
      return "ورود این دستگاه پذیرفته نشد. یک قدم برگرد و دوباره با شماره وارد شو؛ ";
    case "not_enabled":
      return "همگام‌سازی هنوز برای حساب تو باز نشده است. ";
    case "busy":
    case "paused":
    case "pending_work":
      return "برنامه مشغول کار دیگری است. چند لحظه‌ی دیگر دوباره امتحان کن؛ ";
    case "backoff":
      if (!detail?.http)
        return "اینترنت وصل نیست یا وسط کار قطع شد. اینترنت را بررسی کن و دوباره امتحان کن؛ ";
  }
  return "سرور پاسخ درستی نداد. کمی بعد دوباره امتحان کن؛ ";
}

/** The code to show beside that text, for whoever is asked for help. */
export function accountRestoreErrorCode({ reason, detail }: FailedRestore): string {
  const code = detail?.code ?? reason;
  return detail?.http ? `${detail.http} ${code}` : code;
}
