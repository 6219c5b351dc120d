import type { OutputDeliveryResult } from "@/shell/output/deliver-output-file";
import type { SyncCounts } from "@/store/core/sync-settings";
import { gregorianToShamsiDisplay, toDateString } from "@/store/rules/dates";
import { toPersianDigits } from "@/store/rules/digits";
import type { AccountActionError } from "../engine/withdrawal";

/* What the teacher reads about her account and her data, wherever a sheet or section speaks of them. */

// The sheet that asks whether this device's records join the account's, make room for them, or wait.
export const CHOICE_TITLE = "اطلاعات این گوشی و اطلاعات حسابت";
export const CHOICE_LOCAL_LABEL = "روی این گوشی";
export const CHOICE_SERVER_LABEL = "روی حسابت در سرور";
export const CHOICE_MERGE_TEXT =
  "اطلاعات این گوشی به حسابت اضافه می‌شود و اطلاعات حساب هم به این گوشی می‌آید؛ چیزی پاک نمی‌شود. اگر یک کلاس یا دانش‌آموز را هم اینجا و هم روی گوشی دیگر جدا ساخته‌ای، دو بار می‌بینی‌اش (تکراری)؛ بعداً خودت می‌توانی تکراری را حذف کنی.";
export const CHOICE_MERGE_BUTTON = "ادغام";
export const MERGE_DONE = "ادغام شروع شد: اطلاعات این گوشی به حساب فرستاده و اطلاعات حساب آورده می‌شود.";
export const CHOICE_ACCOUNT_TEXT =
  "اطلاعات حساب جای اطلاعات این گوشی را می‌گیرد. پیش از آن، از همه‌ی اطلاعات این گوشی یک فایل روی همین گوشی ذخیره می‌شود و جایش را نشانت می‌دهیم؛ اگر ذخیره نشد، هیچ چیز پاک نمی‌شود.";
export const CHOICE_ACCOUNT_BUTTON = "فقط اطلاعات حساب";
export const CHOICE_LATER_TEXT =
  "تا تصمیم بگیری، همگام‌سازی متوقف می‌ماند و اپ مثل قبل کار می‌کند. از تنظیمات ← حساب من هم می‌توانی دوباره به اینجا برگردی.";
export const CHOICE_LATER_BUTTON = "بعداً";

// Before this device's records make room for the account's.
export const ACCOUNT_DATA_TITLE = "جایگزینی با اطلاعات حساب";
export const ACCOUNT_DATA_POINTS = [
  "اول از همه‌ی اطلاعات این گوشی (کلاس‌ها، دانش‌آموزان، حضور و غیاب، ارزشیابی، یادداشت‌ها و…) یک فایل پشتیبان ساخته و روی همین گوشی ذخیره می‌شود.",
  "فقط اگر فایل درست ذخیره شد، اطلاعات این گوشی پاک و اطلاعات حسابت از سرور آورده می‌شود.",
  "با همین فایل هر وقت خواستی از تنظیمات ← بازیابی پشتیبان می‌توانی اطلاعات این گوشی را برگردانی.",
  "برای آوردن اطلاعات حساب اینترنت لازم است.",
];
export const ACCOUNT_DATA_CONFIRM = "ذخیره‌ی فایل و جایگزینی";
export const ACCOUNT_DATA_DONE = "اطلاعات حسابت در حال آمدن است؛ چند لحظه صبر کن.";
export const ACCOUNT_DATA_FAILED =
  "ذخیره‌ی فایل ناموفق بود، پس هیچ چیز پاک نشد. اطلاعات این گوشی سر جایش است؛ دوباره امتحان کن یا «ادغام» را بزن.";
export const ACCOUNT_DATA_CANCELLED = "هیچ چیز پاک نشد. اطلاعات این گوشی سر جایش است.";

// Whether a downloaded backup has arrived.
export const WEB_DOWNLOAD_YES = "بله، فایل ذخیره شد";
export const WEB_DOWNLOAD_NO = "نه، فایل را نمی‌بینم";

// Records on the server: the notice, the number, withdrawal and the way back.
export const LEGACY_NOTICE_TEXT =
  "از این نسخه، اطلاعات دورویک — هم آنچه تا امروز ثبت کرده‌ای و هم آنچه از این به بعد ثبت می‌کنی — علاوه بر گوشی، روی سرور دورویک هم نگه داشته می‌شود.";
export const LEGACY_NOTICE_LINK = "حریم خصوصی";
export const PHONE_BANNER_TEXT = "برای نگهداری اطلاعات روی سرور، شماره‌ات را وصل کن";
export const PHONE_SHEET_TITLE = "وصل کردن شماره";
export const WITHDRAW_TITLE = "پس گرفتن نگهداری روی سرور";
export const WITHDRAW_POINTS = [
  "نسخه‌ی اطلاعاتت روی سرور دورویک ظرف ۳۰ روز پاک می‌شود.",
  "این گوشی فقط‌خواندنی می‌شود: اطلاعات قبلی را می‌بینی، ولی ثبت و ویرایش تازه ممکن نیست. پشتیبان ابری خودکار و هوش مصنوعی هم بسته می‌شوند.",
  "خروجی (فایل) از اطلاعاتت همیشه در دسترس است.",
  "برگشت‌پذیر است: با «بازگشت»، نسخه‌ی قبلی سرور همان لحظه پاک می‌شود و اطلاعات همین گوشی از نو روی سرور می‌رود.",
  "برای این کار اینترنت لازم است.",
];
export const WITHDRAW_BUTTON = "پس گرفتن نگهداری روی سرور";
export const WITHDRAW_CONFIRM = "پس می‌گیرم";
export const READ_ONLY_BANNER_TEXT = "فقط‌خواندنی — اطلاعاتت را می‌بینی، ولی ثبت و ویرایش بسته است";
export const READ_ONLY_BLOCKED_TITLE = "این گوشی فقط‌خواندنی است";
export const READ_ONLY_BLOCKED_TEXT =
  "نگهداری اطلاعات روی سرور را پس گرفته‌ای، پس ثبت و ویرایش روی این گوشی بسته است. اطلاعات قبلی‌ات سر جایش است و می‌توانی از آن خروجی بگیری. اگر می‌خواهی دوباره ثبت کنی، «بازگشت» را بزن.";
export const READ_ONLY_EXPORT_BUTTON = "گرفتن خروجی";
export const READ_ONLY_REJOIN_BUTTON = "بازگشت";
export const REJOIN_TITLE = "بازگشت به نگهداری روی سرور";
export const REJOIN_POINTS = [
  "نسخه‌ی قبلی اطلاعاتت روی سرور همان لحظه پاک می‌شود و نگهداری از صفر، با اطلاعات همین گوشی، شروع می‌شود؛ یعنی اطلاعات این گوشی دوباره روی سرور می‌رود.",
  "ثبت و ویرایش روی این گوشی دوباره باز می‌شود.",
  "برای این کار اینترنت لازم است.",
];
export const REJOIN_CONFIRM = "بازگشت";
export const REJOIN_DONE = "انجام شد. ثبت و ویرایش دوباره باز است.";
export const CANCEL = "منصرف شدم";

// Files of the teacher's data.
export const EXPORT_TITLE = "گرفتن خروجی";
export const EXPORT_INTRO =
  "از اطلاعاتت فایل بگیر. روی گوشی برگه‌ی اشتراک باز می‌شود تا فایل را ذخیره کنی یا بفرستی.";

export const EXPORT_OPTIONS = [
  { kind: "json", label: "همه‌ی اطلاعات (JSON)", hint: "فایل کامل؛ در دورویک قابل بازیابی است." },
  {
    kind: "attendance",
    label: "حضور و غیاب (CSV)",
    hint: "با Excel باز می‌شود؛ با تاریخ شمسی، موجه و علت غیبت.",
  },
  { kind: "exams", label: "نتیجه‌ی ارزشیابی (CSV)", hint: "سطح هر دانش‌آموز در هر ارزشیابی." },
] as const;
export type ExportKind = (typeof EXPORT_OPTIONS)[number]["kind"];

const ACTION_ERRORS: Readonly<Record<AccountActionError, string>> = {
  offline: "اینترنت وصل نیست. این کار باید به سرور برسد؛ وقتی وصل شدی دوباره بزن.",
  not_registered: "هنوز به سرور وصل نشده‌ای؛ یک بار به اینترنت وصل شو و دوباره بزن.",
  unauthorized: "این گوشی از حساب خارج شده؛ اول از تنظیمات ← حساب من دوباره با شماره وارد شو.",
  account_deleted: "این حساب حذف شده است.",
  phone_required: "برای بازگشت، اول شماره‌ی موبایلت را وصل کن.",
  busy: "سرور هنوز مشغول است (مثلاً پاک کردن نسخه‌ی قبلی)؛ چند لحظه‌ی دیگر دوباره بزن.",
  server: "سرور پاسخ درستی نداد؛ کمی بعد دوباره بزن.",
};
/** Undefined for a code without a sentence of its own. */
export function accountActionErrorText(code: string): string | undefined {
  const sentences: Readonly<Record<string, string>> = ACTION_ERRORS;
  return Object.hasOwn(sentences, code) ? sentences[code] : undefined;
}

export function choiceIntro(phone: string): string {
  return `هم روی این گوشی اطلاعات هست، هم روی حسابت (${toPersianDigits(phone)}) در سرور دورویک. پیش از ادامه‌ی همگام‌سازی باید بگویی با این دو چه کنیم.`;
}

export function sideCountsText({ classrooms, students }: SyncCounts): string {
  return `${toPersianDigits(classrooms)} کلاس، ${toPersianDigits(students)} دانش‌آموز`;
}

export function androidBackupLocationText(fileName: string): string {
  return `فایل «${fileName}» در حافظه‌ی گوشی، پوشه‌ی Documents ← Dorvik ذخیره شد (از برنامه‌ی «فایل‌ها» پیدایش می‌کنی).`;
}

export function webBackupLocationText(fileName: string): string {
  return `فایل «${fileName}» در پوشه‌ی دانلود مرورگر ذخیره شد.`;
}

export function webDownloadConfirmText(fileName: string): string {
  return `فایل «${fileName}» دانلود شد؟ پیش از پاک شدن اطلاعات این گوشی، مطمئن شو فایل در پوشه‌ی دانلود هست.`;
}

interface ServerStorage {
  withdrawn: boolean;
  /** When the server forgets the records; null when it holds none. */
  purgeAfter?: string | null | undefined;
}

export function privacyStatusText({ withdrawn, purgeAfter }: ServerStorage): string {
  if (!withdrawn) return "اطلاعات کلاس‌هایت علاوه بر گوشی، روی سرور دورویک هم نگه داشته می‌شود.";
  const state = "نگهداری روی سرور را پس گرفته‌ای؛ این گوشی فقط‌خواندنی است";
  return purgeAfter === null ? `${state}.` : `${state} و ${purgeText(purgeAfter)}`;
}

export function withdrawDoneText(purgeAfter: string | null): string {
  return purgeAfter === null
    ? "انجام شد. روی سرور اطلاعاتی از تو نبود؛ این گوشی فقط‌خواندنی است."
    : `انجام شد. این گوشی فقط‌خواندنی است و ${purgeText(purgeAfter)}`;
}

function purgeText(purgeAfter: string | undefined): string {
  const day = purgeAfter && gregorianToShamsiDisplay(toDateString(new Date(purgeAfter)));
  return day ? `نسخه‌ی سرور تا ${day} پاک می‌شود.` : "نسخه‌ی سرور ظرف ۳۰ روز پاک می‌شود.";
}

/** Undefined for the outcomes about which the delivery of files has texts. */
export function exportResultText(outcome: OutputDeliveryResult): string | undefined {
  if (outcome === "downloaded") return "فایل دانلود شد.";
  return outcome === "error" ? "ساختن یا فرستادن فایل ناموفق بود؛ دوباره بزن." : undefined;
}
