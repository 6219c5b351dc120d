import type { AuthErrorCode } from "@/shell/server/auth-service";

type Messages<Code extends string> = Readonly<Record<Code, string>>;

/** What the teacher reads when a sign-in or a change of her devices is refused. */
export const AUTH_ERROR_MESSAGES: Messages<AuthErrorCode> = {
  not_registered: "هنوز به سرور وصل نشده‌ای. یک بار به اینترنت وصل شو.",
  offline: "اتصال اینترنت برقرار نشد.",
  invalid_phone: "شماره موبایل درست نیست.",
  invalid_code: "کد را وارد کن.",
  otp_invalid: "کد واردشده درست نیست.",
  otp_expired: "کد منقضی شده. کد تازه بگیر.",
  resend_too_soon: "کمی صبر کن و دوباره تلاش کن.",
  phone_rate_limited: "برای این شماره درخواست زیاد بوده. کمی بعد تلاش کن.",
  ip_rate_limited: "از این شبکه درخواست زیاد بوده. کمی بعد تلاش کن.",
  too_many_attempts: "تعداد تلاش زیاد شد. کد تازه بگیر.",
  sms_unavailable: "سرویس پیامک موقتاً در دسترس نیست.",
  sms_failed: "ارسال پیامک ناموفق بود. کمی بعد تلاش کن.",
  cannot_revoke_current: "نمی‌توانی همین گوشی را حذف کنی.",
  device_not_found: "این دستگاه پیدا نشد.",
  unknown: "خطای نامشخص.",
};

/** In the first run, where there are no devices to speak of. */
export const STEP_AUTH_ERROR_MESSAGES: Messages<AuthErrorCode> = {
  ...AUTH_ERROR_MESSAGES,
  not_registered: "اتصال به سرور برقرار نشد. اینترنت را بررسی کن.",
  cannot_revoke_current: AUTH_ERROR_MESSAGES.unknown,
  device_not_found: AUTH_ERROR_MESSAGES.unknown,
};

/** Where a device that was signed out comes back. */
export const RELOGIN_ERROR_MESSAGES: Messages<AuthErrorCode | "phone_missing"> = {
  ...AUTH_ERROR_MESSAGES,
  not_registered: "ورود انجام نشد. یک بار دیگر تلاش کن.",
  phone_missing: "این گوشی شماره‌ی وصل‌شده ندارد؛ از «اتصال شماره» وصلش کن.",
};
