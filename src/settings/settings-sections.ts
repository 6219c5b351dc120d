/** In the order of the tab row and of the panes. */
export const SETTINGS_TABS = [
  { id: "profile", label: "حساب و کلاس" },
  { id: "content", label: "محتوا" },
  { id: "app", label: "برنامه" },
  { id: "data", label: "داده‌های من" },
] as const;

export type SettingsTabId = (typeof SETTINGS_TABS)[number]["id"];

interface SettingsSectionEntry {
  /** Also the name of its file in `sections/`, and what "/settings#…" asks for. */
  id: string;
  tabId: SettingsTabId;
  title: string;
  keywords: readonly string[];
}

/** In the order of the panes and of the search's hits. */
export const SETTINGS_SECTIONS = [
  {
    id: "account",
    tabId: "profile",
    title: "حساب کاربری",
    keywords: ["حساب", "ورود", "شماره موبایل", "دستگاه‌ها"],
  },
  {
    id: "teacher-info",
    tabId: "profile",
    title: "اطلاعات معلم",
    keywords: ["معلم", "دبیر", "مشخصات معلم", "مشخصات دبیر"],
  },
  {
    id: "classroom-info",
    tabId: "profile",
    title: "اطلاعات کلاس",
    keywords: ["کلاس", "پایه", "نام کلاس"],
  },
  {
    id: "grading",
    tabId: "profile",
    title: "ارزشیابی",
    keywords: ["نمره", "نظام نمره", "نمره از ۲۰", "بیست", "توصیفی", "سطح", "کارنامه"],
  },
  {
    id: "classroom-list",
    tabId: "profile",
    title: "کلاس‌های من",
    keywords: [
      "کلاس",
      "کلاس‌ها",
      "کلاس تازه",
      "افزودن کلاس",
      "سال تحصیلی",
      "سال تازه",
      "سال‌های قبل",
      "بایگانی",
      "ارتقا",
    ],
  },
  { id: "organization", tabId: "profile", title: "مدرسه", keywords: ["مدرسه", "مدیر مدرسه"] },
  {
    id: "device-exit",
    tabId: "profile",
    title: "خروج از حساب",
    keywords: [
      "خروج",
      "پاک کردن اطلاعات این دستگاه",
      "پاک کردن اطلاعات",
      "پاک‌سازی",
      "بازنشانی",
      "ریست",
      "راه‌اندازی مجدد",
    ],
  },
  {
    id: "content-library",
    tabId: "content",
    title: "دریافت طرح درس",
    keywords: ["طرح درس", "دریافت", "دانلود"],
  },
  {
    id: "offline-content",
    tabId: "content",
    title: "محتوای آفلاین",
    keywords: ["آفلاین", "محتوا", "دانلود محتوا"],
  },
  {
    id: "theme",
    tabId: "app",
    title: "ظاهر برنامه",
    keywords: ["حالت شب", "تم", "رنگ", "روشن", "تاریک", "شب", "سبک ظاهر", "سبک", "شیشه", "نرم"],
  },
  {
    id: "font-scale",
    tabId: "app",
    title: "اندازه فونت",
    keywords: ["فونت", "اندازه‌ی متن", "اندازه متن", "بزرگ", "متن"],
  },
  { id: "alerts", tabId: "app", title: "هشدارها", keywords: ["هشدار", "اعلان", "یادآوری"] },
  { id: "install-webapp", tabId: "app", title: "نصب روی دستگاه", keywords: ["نصب", "اپلیکیشن", "دستگاه"] },
  { id: "feedback", tabId: "app", title: "بازخورد", keywords: ["بازخورد", "نظر", "پیشنهاد", "گزارش مشکل"] },
  {
    id: "legal",
    tabId: "app",
    title: "حریم خصوصی و قوانین",
    keywords: ["قوانین", "حریم خصوصی", "شرایط"],
  },
  {
    id: "sync-status",
    tabId: "data",
    title: "همگام‌سازی",
    keywords: ["همگام‌سازی", "همگام", "سنک", "وضعیت"],
  },
  {
    id: "data-export",
    tabId: "data",
    title: "گرفتن خروجی",
    keywords: ["خروجی", "اکسل", "csv", "json", "فایل", "دانلود", "داده‌های من"],
  },
  {
    id: "backup-local",
    tabId: "data",
    title: "پشتیبان‌گیری روی گوشی",
    keywords: ["پشتیبان", "پشتیبان‌گیری", "ذخیره"],
  },
  {
    id: "backup-cloud",
    tabId: "data",
    title: "پشتیبان‌گیری ابری",
    keywords: ["پشتیبان", "پشتیبان‌گیری", "ابر", "ذخیره", "آنلاین", "بازیابی", "روش قدیمی"],
  },
  { id: "privacy", tabId: "data", title: "حریم خصوصی", keywords: ["حریم خصوصی", "داده‌های حساس"] },
  {
    id: "sync-privacy",
    tabId: "data",
    title: "حریم خصوصی: نگهداری روی سرور",
    keywords: ["سرور", "نگهداری", "حریم خصوصی"],
  },
  { id: "delete-account", tabId: "data", title: "حذف حساب", keywords: ["حذف", "حذف حساب", "پاک کردن حساب"] },
] as const satisfies readonly SettingsSectionEntry[];

export type SettingsSectionId = (typeof SETTINGS_SECTIONS)[number]["id"];

/** Where there is room these stand beside the others of their tab, so nothing changes sides while a form is open. */
export const SECOND_COLUMN: ReadonlySet<SettingsSectionId> = new Set([
  "classroom-list",
  "organization",
  "device-exit",
  "offline-content",
  "alerts",
  "install-webapp",
  "feedback",
  "legal",
  "backup-cloud",
  "privacy",
  "sync-privacy",
  "delete-account",
]);
