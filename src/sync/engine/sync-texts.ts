import type { SyncStatus } from "@/shell/status/sync-status";
import { toPersianDigits } from "@/store/rules/digits";

const MINUTE = 60_000;
const HOUR = 60 * MINUTE;
const DAY = 24 * HOUR;

export const RELOGIN_BANNER_BUTTON = "ورود دوباره";

/** The server no longer accepts this device's sign-in. */
export function needsRelogin({ phase, reason }: SyncStatus): boolean {
  return phase === "stopped" && (reason === "token_expired" || reason === "unauthorized");
}

export function reloginHeadline(queued: number): string {
  const headline = "این گوشی از حساب خارج شده";
  return queued > 0 ? `${headline}؛ ${toPersianDigits(queued)} تغییر ارسال‌نشده داری` : headline;
}

export function lostNoticeText(count: number): string {
  return `${toPersianDigits(count)} تغییر تو با تغییر دستگاه دیگر جایگزین شد`;
}

/** The classroom on which she worked was deleted elsewhere. */
export function classroomReplacedText(name: string): string {
  return `کلاس فعال روی دستگاه دیگری حذف شد؛ «${name}» فعال شد`;
}

/** A clock that is up to five minutes wrong harms no record. */
export function clockSkewNotice(skewMs: number | null | undefined): string | undefined {
  if (skewMs == null || !Number.isFinite(skewMs) || Math.abs(skewMs) <= 5 * MINUTE) return undefined;
  const direction = skewMs > 0 ? "عقب" : "جلو";
  return `ساعت گوشی‌ات حدود ${spanText(Math.abs(skewMs))} ${direction} است؛ تاریخ ثبت‌ها ممکن است اشتباه باشد`;
}

function spanText(span: number): string {
  const [unit, name] = span < HOUR ? [MINUTE, "دقیقه"] : span < 2 * DAY ? [HOUR, "ساعت"] : [DAY, "روز"];
  return `${toPersianDigits(Math.round(span / unit))} ${name}`;
}
