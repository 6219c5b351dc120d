import type { AiErrorCode } from "./call-ai";

const SHARED = {
  quota_exceeded: "سهمیه‌ی هوش مصنوعی‌ات تمام شده — فردا دوباره امتحان کن.",
  capacity_exhausted:
    "ظرفیت امروز سرویس هوش مصنوعی پر شده — فردا دوباره امتحان کن؛ از سهمیه‌ی تو چیزی کم نشده.",
  prompt_too_long:
    "داده‌ی این درخواست برای هوش مصنوعی بیش از اندازه بود و فرستاده نشد؛ چیزی هم ازت کم نشد. اگر باز دیدی، به پشتیبانی خبر بده.",
};

const TEXTS: Readonly<Record<AiErrorCode, string>> = {
  ...SHARED,
  service_unavailable: "سرویس هوش مصنوعی موقتاً جواب نداد. چند دقیقه‌ی دیگر دوباره بزن؛ سهمیه‌ات کم نشده.",
  not_configured: "هوش مصنوعی هنوز فعال نشده — یک بار به اینترنت وصل شو تا دستگاهت ثبت شود.",
  consent_required: "برای این کار باید در تنظیمات ← حریم خصوصی، دسترسی AI به اطلاعات دانش‌آموزان را روشن کنی.",
  offline: "اینترنت وصل نیست — وصل شو و دوباره بزن.",
  rate_limited: "به سقف روزانه‌ی درخواست‌های این دستگاه رسیدی — فردا صبح دوباره باز می‌شود.",
  api_error: "تولید این متن ناموفق بود. یک بار دیگر بزن — معمولاً بار دوم جواب می‌دهد.",
  parse_error: "پاسخ هوش مصنوعی ناقص بود. یک بار دیگر بزن.",
  no_data: "برای این کار داده‌ای ثبت نشده — هوش مصنوعی چیزی برای نوشتن ندارد و چیزی هم ازت کم نشد.",
  read_only: "در حالت فقط‌خواندنی، هوش مصنوعی بسته است. برای برگشت، از تنظیمات ← حریم خصوصی «بازگشت» را بزن.",
  archived:
    "این کلاس بایگانی سال‌های قبل است و فقط‌خواندنی؛ متن تازه‌ی هوش مصنوعی برایش ساخته نمی‌شود و چیزی هم ازت کم نشد.",
};

const BY_CODE = new Map<string, string>(Object.entries(TEXTS));

export function aiErrorMessage(code: string): string {
  return BY_CODE.get(code) ?? "تولید ناموفق بود — دوباره تلاش کن.";
}

/** What a feature with sentences of its own takes over unchanged. */
export function sharedAiErrorTexts(): Readonly<typeof SHARED> {
  return SHARED;
}

const BRIEF_TEXTS: Partial<Record<AiErrorCode, string>> = {
  ...SHARED,
  not_configured: "هوش مصنوعی هنوز فعال نشده. یک بار به اینترنت وصل شو.",
  offline: "اتصال اینترنت نداری",
  rate_limited: "به سقف AI رسیدید",
  api_error: "خطای سرور — دوباره تلاش کن",
  parse_error: "پاسخ AI قابل خواندن نبود",
  service_unavailable: "سرویس هوش مصنوعی موقتاً در دسترس نیست. کمی بعد دوباره تلاش کن.",
};

/** For the forms and sheets in which a text is asked for. The fallback says what could not be written. */
export function briefAiErrorMessage(code: AiErrorCode, fallback: string): string {
  return BRIEF_TEXTS[code] ?? fallback;
}
