import { toPersianDigits } from "@/store/rules/digits";

/** What the school has changed in one classroom. */
export interface ChangeCounts {
  added: number;
  departed: number;
  corrected: number;
  moved: number;
  contacts: number;
  classroom: number;
  /** The teacher's own subjects keep the classroom in its grade. */
  gradeHeld: boolean;
}

export const NO_CHANGES: Readonly<ChangeCounts> = {
  added: 0,
  departed: 0,
  corrected: 0,
  moved: 0,
  contacts: 0,
  classroom: 0,
  gradeHeld: false,
};

const COUNTED = ["added", "departed", "corrected", "moved", "contacts", "classroom"] as const;
type Counts = Pick<ChangeCounts, (typeof COUNTED)[number]>;

export function addCounts(sum: Counts, more: Counts): void {
  for (const name of COUNTED) sum[name] += more[name];
}

/** For the teacher; empty when nothing has changed. */
export function changeNotice(counts: ChangeCounts): string {
  const { added, corrected, departed, moved, contacts, classroom, gradeHeld } = counts;
  const lines = [
    added && `${toPersianDigits(added)} دانش‌آموز تازه افزوده شد`,
    corrected && `نام یا کد ملی ${toPersianDigits(corrected)} دانش‌آموز را مدرسه اصلاح کرد`,
    departed && `${toPersianDigits(departed)} دانش‌آموز دیگر در این کلاس مدرسه نیست؛ داده‌اش نزد تو می‌ماند`,
    moved &&
      `${toPersianDigits(moved)} دانش‌آموز از کلاس دیگر تو به این کلاس آمد؛ با کارت «تغییرات مدرسه» بیفزایش`,
    contacts &&
      `شماره‌ی تماس یا تاریخ تولد ${toPersianDigits(contacts)} دانش‌آموز را مدرسه اصلاح کرد؛ شماره‌ای که خودت گذاشته بودی دست نخورد`,
    classroom && "مدرسه نام یا پایه‌ی کلاس را اصلاح کرد",
    gradeHeld && "مدرسه پایه‌ی کلاس را عوض کرده، ولی «درس‌های من» این کلاس مال پایه‌ی قبلی است؛ پایه دست نخورد",
  ].filter(Boolean);
  return lines.length ? `${lines.join("؛ ")}.` : "";
}
