import { fileSizeText } from "@/content/packages/file-size-text";
import type { WeighedKey } from "@/store/rules/backup-weight";
import { toPersianDigits } from "@/store/rules/digits";
import type { CloudBackupError } from "./cloud-backup-service";

/** What the rows of a backup are called. The others tell a teacher nothing. */
export const BACKUP_TABLE_LABELS: Readonly<Partial<Record<string, string>>> = {
  students: "دانش‌آموز",
  attendance: "حضور و غیاب",
  lessonRecords: "ثبت تدریس",
  homework: "تکلیف",
  studentNotes: "یادداشت دانش‌آموز",
  dailyNotes: "یادداشت روزانه",
  exams: "آزمون",
  examResults: "نتیجه‌ی آزمون",
  classroomQuestions: "ارزیابی کلاسی",
  parentMessages: "پیام والدین",
  aiResults: "خروجی هوش مصنوعی",
  teachingProgress: "پیشرفت تدریس",
  classrooms: "کلاس",
  weeklySchedules: "زنگ برنامه‌ی هفتگی",
  parentMeetings: "جلسه‌ی اولیا",
  skippedTopics: "مبحث ردشده",
  mergedSessions: "جلسه‌ی ادغام‌شده",
  localLessonContent: "طرح درس خودت",
} satisfies Record<WeighedKey | "teachingProgress", string>;

export const CLOUD_BACKUP_ERROR_TEXTS: Readonly<Record<CloudBackupError, string>> = {
  not_registered: "هنوز به سرور وصل نشده‌ای. یک بار به اینترنت وصل شو.",
  offline: "اتصال اینترنت برقرار نشد.",
  too_large: "حجم داده‌ها از حد مجاز بیشتر است.",
  crypto_unavailable: "این دستگاه از رمزنگاری پشتیبان پشتیبانی نمی‌کند.",
  upload_failed: "ارسال پشتیبان به فضای ذخیره‌سازی کامل نشد.",
  size_mismatch: "حجم فایل ارسالی با آنچه ثبت شده یکی نیست.",
  service_unavailable: "سرویس پشتیبان‌گیری موقتاً در دسترس نیست.",
  not_found: "پشتیبانی روی سرور پیدا نشد.",
  corrupted: "فایل پشتیبان آسیب دیده است.",
  sharp_drop: "اطلاعات این گوشی خیلی کمتر از نسخه‌ی روی سرور است.",
  read_only: "در حالت فقط‌خواندنی، پشتیبان ابری متوقف است. از «گرفتن خروجی» فایل بگیر.",
  unknown: "خطای نامشخص.",
};

const TIME = new Intl.DateTimeFormat("fa-IR", {
  month: "long",
  day: "numeric",
  hour: "2-digit",
  minute: "2-digit",
});

/** ۱۸ آبان ساعت ۰۸:۰۰ */
export function formatBackupTime(time: string): string {
  const moment = new Date(time);
  return Number.isNaN(moment.getTime()) ? "—" : TIME.format(moment);
}

export function formatBackupSize(bytes: number): string {
  return bytes < 1024 ? `${toPersianDigits(bytes)} بایت` : fileSizeText(bytes);
}

/** What a backup holds, in a few words. */
export function backupCountChips(counts: Readonly<Record<string, number>> = {}): string[] {
  return Object.entries(counts)
    .map(([table, count]) => ({ table, count }))
    .filter(({ table, count }) => BACKUP_TABLE_LABELS[table] && count > 0)
    .sort(byImportance)
    .slice(0, 6)
    .map(({ table, count }) => `${toPersianDigits(count)} ${BACKUP_TABLE_LABELS[table]}`);
}

interface Counted {
  table: string;
  count: number;
}

/** She looks for her students first, then for what there is most of. */
export function byImportance(a: Counted, b: Counted): number {
  return Number(b.table === "students") - Number(a.table === "students") || b.count - a.count;
}
