import { escapeHtml } from "@/shell/print/escape-html";
import type { PerformanceLevel } from "@/store/core/records";
import { toPersianDigits } from "@/store/rules/digits";
import { formatScore } from "@/store/rules/scores";
import type { ReportCardHeader } from "./report-card-header";
import type { SheetPage } from "./report-card-templates";
import type { AttendanceSummary, SubjectCardRow } from "./student-cards";
import type { SheetRow, SubjectSheet } from "./subject-sheet";

/* What the pages say, the same in every template. All of it is markup: records can put in text and nothing else. */

const NOTHING = "—";

const REPORT_LEVEL_LABELS: Readonly<Record<PerformanceLevel, string>> = {
  veryGood: "خیلی خوب",
  good: "خوب",
  acceptable: "قابل قبول",
  needsEffort: "نیاز به تلاش بیشتر",
};

export function titleText({ title }: ReportCardHeader, sheet?: SubjectSheet): string {
  return escapeHtml(sheet ? `${title} — ${sheet.subjectName}` : title);
}

export function metaLine({ className, grade, academicYear, periodLabel }: ReportCardHeader): string {
  const parts = [
    className && `کلاس ${className}`,
    grade && `پایه ${grade}`,
    academicYear && `سال تحصیلی ${academicYear}`,
    periodLabel,
  ];
  return escapeHtml(toPersianDigits(parts.filter(Boolean).join("، ")));
}

export function markTitle({ scale }: ReportCardHeader): string {
  return scale === "numeric20" ? "میانگین نمره (از ۲۰)" : "ارزشیابی";
}

export function markText({ average, level }: SubjectCardRow): string {
  if (average !== undefined) return formatScore(average);
  return level ? REPORT_LEVEL_LABELS[level] : NOTHING;
}

/** The level that a mean out of 20 stands for; empty where the mark itself is a level. */
export function levelNote({ average, level }: SubjectCardRow): string {
  return average !== undefined && level ? REPORT_LEVEL_LABELS[level] : "";
}

export function countText(count: number): string {
  return count > 0 ? toPersianDigits(count) : NOTHING;
}

export function attendanceCells({ days, present, late, absent, excused }: AttendanceSummary) {
  return [
    { label: "روز ثبت‌شده", value: toPersianDigits(days) },
    { label: "حاضر", value: toPersianDigits(present) },
    { label: "تأخیر", value: toPersianDigits(late) },
    { label: "غیبت", value: toPersianDigits(excused > 0 ? `${absent} (${excused} موجه)` : absent) },
  ];
}

export function scoreText(score: number | undefined): string {
  return score === undefined ? NOTHING : formatScore(score);
}

export function scoreList(scores: readonly number[]): string {
  return scores.length ? scores.map(formatScore).join("، ") : NOTHING;
}

export function attendedText({ present, late, absent }: SheetRow["attendance"]): string {
  const days = present + late + absent;
  return days > 0 ? toPersianDigits(`${present + late} از ${days}`) : NOTHING;
}

/** Empty for a sheet of one page. */
export function pageLabel({ page, pageCount }: SheetPage): string {
  return pageCount > 1 ? toPersianDigits(`صفحه‌ی ${page} از ${pageCount}`) : "";
}

export function classLine({ classAverage, sessionCount }: SubjectSheet): string {
  return `میانگین کلاس: <b>${scoreText(classAverage)}</b>، جلسه‌های ثبت‌شده‌ی این درس: <b>${toPersianDigits(sessionCount)}</b>`;
}
