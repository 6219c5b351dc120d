import { currentTime } from "@/platform/clock";
import type { SyncStatus, SyncStopReason } from "@/shell/status/sync-status";
import { daysBetween, formatDateWithTime } from "@/store/rules/dates";
import { toPersianDigits } from "@/store/rules/digits";

/** "ok": all in step. "busy": at work. "wait": goes on by itself. "action": the teacher must act. */
export type SyncTone = "ok" | "busy" | "wait" | "action";

interface SyncStateText {
  tone: SyncTone;
  text: string;
}

const SIGNED_OUT: SyncStateText = {
  tone: "action",
  text: "این گوشی از حساب خارج شده؛ برای ادامه دوباره با شماره وارد شو",
};
const WRONG_ANSWER: SyncStateText = {
  tone: "wait",
  text: "سرور پاسخ درستی نداد؛ بعداً خودش دوباره تلاش می‌کند",
};

export const SYNC_REASON_TEXTS: Readonly<Record<SyncStopReason, SyncStateText>> = {
  token_expired: SIGNED_OUT,
  unauthorized: SIGNED_OUT,
  account_switch: {
    tone: "action",
    text: "همگام‌سازی منتظر تصمیم توست: هم این گوشی اطلاعات دارد، هم حسابت روی سرور",
  },
  sync_withdrawn: { tone: "action", text: "همگام‌سازی برای این حساب خاموش شده است" },
  phone_required: { tone: "action", text: "برای همگام‌سازی، شماره‌ی موبایلت را وصل کن" },
  account_deleted: { tone: "action", text: "این حساب حذف شده است؛ همگام‌سازی ممکن نیست" },
  rejoin_pending: {
    tone: "wait",
    text: "سرور حساب را دوباره آماده می‌کند؛ کمی بعد خودش ادامه می‌دهد",
  },
  not_enabled: { tone: "wait", text: "همگام‌سازی هنوز برای حساب تو باز نشده است" },
  not_registered: { tone: "wait", text: "هنوز به سرور وصل نشده‌ای؛ یک بار به اینترنت وصل شو" },
  backoff: { tone: "wait", text: "اتصال برقرار نشد؛ کمی بعد خودش دوباره تلاش می‌کند" },
  rate_limited: {
    tone: "wait",
    text: "درخواست‌های همگام‌سازی زیاد شد؛ کمی بعد خودش ادامه می‌دهد",
  },
  client_error: WRONG_ANSWER,
  server_error: WRONG_ANSWER,
};

/** Undefined while the account stands, as far as this page has heard. */
export function deletedAccountText({ reason }: SyncStatus): string | undefined {
  return reason === "account_deleted" ? SYNC_REASON_TEXTS[reason].text : undefined;
}

export function describeSyncState(status: SyncStatus, now = currentTime().getTime()): SyncStateText {
  const { phase, reason, queued, initialUpload, nextRetryAt } = status;
  if (phase === "running") {
    return {
      tone: "busy",
      text: initialUpload ? "در حال فرستادن اطلاعات این گوشی به سرور…" : "در حال همگام‌سازی…",
    };
  }
  if (reason === "rate_limited" && nextRetryAt !== null && nextRetryAt > now) {
    const moment = retryMomentText(nextRetryAt, now);
    return {
      tone: "wait",
      text: `امروز بیش از حد درخواست همگام‌سازی فرستاده شده؛ از ${moment} خودش ادامه می‌دهد`,
    };
  }
  if (reason) return SYNC_REASON_TEXTS[reason];
  if (phase === "off") return { tone: "wait", text: "همگام‌سازی خاموش است" };
  if (queued > 0) return { tone: "wait", text: `${toPersianDigits(queued)} تغییر در انتظار ارسال` };
  return { tone: "ok", text: "همه‌چیز همگام است" };
}

const DAY = 86_400_000;

/** A coming moment: by its clock time today and tomorrow, later by the days until then too. */
export function retryMomentText(moment: number, now: number): string {
  const at = new Date(moment);
  const digits = [at.getHours(), at.getMinutes()].map((part) => String(part).padStart(2, "0")).join(":");
  const clock = `ساعت ${toPersianDigits(digits)}`;
  const days = daysBetween(new Date(now), at);
  if (days === 0) return clock;
  if (days === 1) return `فردا ${clock}`;
  return `${toPersianDigits(Math.ceil((moment - now) / DAY))} روز دیگر، ${clock}`;
}

export function canSyncNow({ phase }: SyncStatus): boolean {
  return phase !== "running" && phase !== "off";
}

interface Progress {
  sent: number;
  total: number;
}

export function initialUploadPercent({ sent, total }: Progress): number {
  return total > 0 ? percent(sent, total) : 100;
}

export function initialUploadText({ sent, total }: Progress): string {
  const share = toPersianDigits(initialUploadPercent({ sent, total }));
  const counts = `${toPersianDigits(Math.min(sent, total))} از ${toPersianDigits(total)}`;
  return `فرستادن اطلاعات این گوشی به سرور: ${share}٪ (${counts})`;
}

export function pullProgressPercent(pull: SyncStatus["pull"]): number {
  return pull && pull.lastSeq > 0 ? percent(pull.cursor, pull.lastSeq) : 0;
}

function percent(part: number, whole: number): number {
  return Math.max(0, Math.min(100, Math.floor((part * 100) / whole)));
}

export function lastSuccessText(lastSuccessAt: string | null | undefined): string {
  if (!lastSuccessAt) return "هنوز همگام‌سازی موفقی نبوده است";
  return `آخرین همگام‌سازی موفق: ${formatDateWithTime(lastSuccessAt)}`;
}

export function rejectedSentence(count: number): string | undefined {
  if (count <= 0) return undefined;
  return `${toPersianDigits(count)} تغییر به سرور نرسید و فقط روی همین گوشی مانده است`;
}
