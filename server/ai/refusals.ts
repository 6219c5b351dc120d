import { CallError } from "../errors";

/** Never 502 or 504: a reverse proxy may put a page of its own in their place, and the code would be lost. */
const REFUSALS = {
  prompt_too_long: [413, "متن این درخواست برای هوش مصنوعی بیش از اندازه بلند است."],
  no_provider_configured: [503, "هوش مصنوعی روی این سرور راه‌اندازی نشده است."],
  quota_exceeded: [429, "سهمیه‌ی امروز این دستگاه تمام شده است. فردا دوباره تلاش کن."],
  free_capacity_exhausted: [503, "ظرفیت امروز هوش مصنوعی پر شده است. فردا دوباره تلاش کن."],
  provider_auth_error: [503, "سرویس هوش مصنوعی این سرور را نپذیرفت."],
  provider_rate_limited: [503, "سرویس هوش مصنوعی شلوغ است. کمی بعد تلاش کن."],
  network_error: [503, "سرور به سرویس هوش مصنوعی نرسید. کمی بعد تلاش کن."],
  provider_unavailable: [503, "سرویس هوش مصنوعی جواب نداد. کمی بعد تلاش کن."],
} as const;

export type AiRefusal = keyof typeof REFUSALS;

export function aiRefusal(code: AiRefusal): CallError {
  const [status, sentence] = REFUSALS[code];
  return new CallError(status, code, sentence);
}
