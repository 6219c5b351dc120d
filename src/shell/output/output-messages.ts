import type { OutputDeliveryResult } from "./deliver-output-file";

/** The folder of saved files as the teacher sees it. */
export const OUTPUT_DIR_HINT = "Documents/Dorvik";

/** Empty where the calling screen has a text of its own. */
export function saveResultMessage(result: OutputDeliveryResult, location: string): string {
  if (result === "saved") return `ذخیره شد در ${location}`;
  return result === "error" ? "ذخیره‌ی فایل ناموفق بود؛ دوباره تلاش کن." : "";
}

/** Empty where the calling screen has a text of its own. */
export function shareResultMessage(result: OutputDeliveryResult): string {
  if (result === "shared") return "فایل آماده‌ی اشتراک‌گذاری است.";
  if (result === "cancelled") return "اشتراک لغو شد؛ فایل موقت پاک شد.";
  return result === "error" ? "اشتراک‌گذاری ناموفق ماند؛ دوباره تلاش کن." : "";
}
