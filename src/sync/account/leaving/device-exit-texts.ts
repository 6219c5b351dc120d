import type { UnsentReason } from "./device-exit-service";

/** Where the teacher's records lie besides this device: on the server, or nowhere. */
export type ExitMode = "account" | "no_account" | "withdrawn";

interface ExitText {
  title: string;
  card: string;
  points: readonly string[];
  warning?: string;
  backup: string;
  discard: string;
  discardConfirm: string;
}

const LOOK_STAYS = "تم، سبک ظاهر و اندازه‌ی متن سر جایشان می‌مانند";

export const DEVICE_EXIT_TEXT: Readonly<Record<ExitMode, ExitText>> = {
  account: {
    title: "خروج از حساب",
    card: "اطلاعات دورویک روی این دستگاه پاک می‌شود و به آغاز راه‌اندازی برمی‌گردی. با ورود دوباره با همین شماره، همه‌چیز از سرور برمی‌گردد.",
    points: [
      "تغییرهایی که هنوز به سرور نرسیده‌اند، اول فرستاده می‌شوند",
      "سپس همه‌ی اطلاعات دورویک روی این دستگاه پاک می‌شود",
      "با ورود دوباره با همین شماره، اطلاعاتت از سرور برمی‌گردد",
      LOOK_STAYS,
    ],
    backup: "فایل پشتیبان بگیر و خارج شو",
    discard: "بدون ارسال خارج شو",
    discardConfirm: "بله، بدون ارسال خارج شو",
  },
  no_account: {
    title: "پاک کردن اطلاعات این دستگاه",
    card: "با شماره وارد نشده‌ای، پس اطلاعاتت جایی جز همین دستگاه نیست. پاک کردن برگشت ندارد؛ اول یک فایل پشتیبان بگیر.",
    points: ["همه‌ی اطلاعات دورویک روی این دستگاه پاک می‌شود و به آغاز راه‌اندازی برمی‌گردی", LOOK_STAYS],
    warning:
      "با شماره وارد نشده‌ای؛ کلاس‌ها، دانش‌آموزان و همه‌ی ثبت‌هایت فقط روی همین دستگاه‌اند و پس از پاک کردن برنمی‌گردند. فایل پشتیبان را بعداً در دورویک بازمی‌گردانی.",
    backup: "فایل پشتیبان بگیر و پاک کن",
    discard: "بدون پشتیبان پاک کن",
    discardConfirm: "بله، پاک کن",
  },
  withdrawn: {
    title: "خروج از حساب",
    card: "اطلاعات دورویک روی این دستگاه پاک می‌شود و به آغاز راه‌اندازی برمی‌گردی.",
    points: ["همه‌ی اطلاعات دورویک روی این دستگاه پاک می‌شود", LOOK_STAYS],
    warning:
      "نگهداری روی سرور را پس گرفته‌ای و نسخه‌ی سرور در حال پاک شدن است؛ پس از خروج، اطلاعات این دستگاه جای دیگری نمی‌ماند. اول یک فایل پشتیبان بگیر.",
    backup: "فایل پشتیبان بگیر و خارج شو",
    discard: "بدون پشتیبان خارج شو",
    discardConfirm: "بله، خارج شو",
  },
};

export function unsentReasonText(reason: UnsentReason): string {
  if (reason === "off") return "همگام‌سازی این دستگاه روشن نیست";
  if (reason === "sync_withdrawn") return "نگهداری روی سرور را پس گرفته‌ای";
  if (reason === "account_deleted") return "این حساب حذف شده است";
  if (reason === "cancelled") return "ارسال را نگه داشتی";
  if (reason === "backoff" || reason === "busy") return "اینترنت وصل نیست یا سرور جواب نداد";
  return "سرور پاسخ درستی نداد";
}
