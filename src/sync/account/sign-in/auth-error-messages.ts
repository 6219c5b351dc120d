import type { AuthErrorCode } from "@/shell/server/auth-service";

/** What the sign-in step of the first run says of a refusal. */
export const STEP_AUTH_ERROR_MESSAGES: Readonly<Record<AuthErrorCode, string>> = {
  not_registered: "اتصال به سرور برقرار نشد. اینترنت را بررسی کن.",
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
  cannot_revoke_current: "خطای نامشخص.",
  device_not_found: "خطای نامشخص.",
  unknown: "خطای نامشخص.",
};
