import { escapeHtml, safeColor } from "@/shell/print/escape-html";
import { fittingSize } from "@/shell/print/fit-text";
import type { PdfPalette } from "@/shell/print/palettes";
import { toPersianDigits } from "@/store/rules/digits";
import { A4_LANDSCAPE } from "./html-pdf";
import type { SchedulePdfCell, SchedulePdfData } from "./schedule-pdf-data";

/** What stands above and below a printed timetable. */
export interface SchedulePdfMeta {
  className: string;
  grade: number | null;
  academicYear: string | null;
  parityLabel: string;
  dateLabel: string;
}

export const SCHEDULE_TITLE = "برنامه‌ی هفتگی";

/** One sheet of paper. Everything on it is styled in place, for a drawn page sees no style sheet. */
export function printedPage(
  { pageBackground, cellText }: PdfPalette,
  style: string,
  content: string,
): string {
  const { widthPx, heightPx } = A4_LANDSCAPE;
  return `<div dir="rtl" style="box-sizing:border-box;display:flex;flex-direction:column;width:${widthPx}px;height:${heightPx}px;overflow:hidden;line-height:1.35;overflow-wrap:anywhere;background-color:${pageBackground};color:${cellText};${style}">${content}</div>`;
}

export interface TableRow {
  background?: string;
  cells: string;
}

/** What the head of a table leaves to its body. With rows of the whole height Firefox draws the last one over the footer. */
const BODY_PERCENT = 90;

/** Takes the height that the rest of the page leaves. The lesson columns share the width. */
export function printedTable(style: string, head: string, rows: readonly TableRow[]): string {
  const body = rows
    .map(
      ({ background = "transparent", cells }) =>
        `<tr style="height:${BODY_PERCENT / rows.length}%;background:${background}">${cells}</tr>`,
    )
    .join("");
  return `<div style="flex:1;min-height:0"><table style="width:100%;height:100%;table-layout:fixed;text-align:center;${style}"><thead><tr>${head}</tr></thead><tbody>${body}</tbody></table></div>`;
}

/** How a template draws the body of its table. Each function gives whole cells. */
interface RowLook {
  background?: (index: number) => string;
  /** The name comes ready for markup. */
  day: (dayName: string, index: number) => string;
  lesson: (cell: SchedulePdfCell) => string;
  free: string;
}

export function lessonRows(
  { rows }: SchedulePdfData,
  { background, day, lesson, free }: RowLook,
): TableRow[] {
  return rows.map(({ dayName, cells }, index) => ({
    background: background?.(index),
    cells: day(escapeHtml(dayName), index) + cells.map((cell) => (cell ? lesson(cell) : free)).join(""),
  }));
}

export function metaLineParts({ className, grade, academicYear, parityLabel }: SchedulePdfMeta): string[] {
  const parts = [
    className && `کلاس ${className}`,
    grade === null ? "" : `پایه ${toPersianDigits(grade)}`,
    academicYear ? `سال تحصیلی ${toPersianDigits(academicYear)}` : "",
    parityLabel,
  ];
  return parts.filter((part) => part !== "").map((part) => escapeHtml(part));
}

/** Empty for a timetable without lessons. */
export function lessonCountText({ filledCount }: SchedulePdfData): string {
  return filledCount > 0 ? `${toPersianDigits(filledCount)} جلسه` : "";
}

export function parityLegend({ hasParityDiffs }: SchedulePdfData): string {
  return hasParityDiffs ? "«الف/ب» یعنی هفته‌ی فرد / هفته‌ی زوج" : "";
}

export function dayHeader(style: string): string {
  return `<th style="${style}">روز</th>`;
}

export function lessonHeaders(
  { lessonNumbers }: Pick<SchedulePdfData, "lessonNumbers">,
  style: string,
): string {
  return lessonNumbers.map((number) => `<th style="${style}">زنگ ${toPersianDigits(number)}</th>`).join("");
}

/** Plain black heads without a fill, for a table whose frame carries the colour. */
export function lessonHeaderCells(data: SchedulePdfData): string {
  return lessonHeaders(data, "padding:8px 4px 14px;color:#000000;font-size:16px;font-weight:700");
}

export function dayAccent(palette: PdfPalette, rowIndex: number): string {
  return palette.dayAccents?.[rowIndex] ?? palette.tableHeaderBackground;
}

/** The maker and the day, for the two ends of the last line. */
export function signatureFooter({ dateLabel }: Pick<SchedulePdfMeta, "dateLabel">): string {
  return `<span>ساخته‌شده با دورویک معلم</span>${dateLabel && `<span>${escapeHtml(dateLabel)}</span>`}`;
}

export function footerLine(
  palette: PdfPalette,
  meta: Pick<SchedulePdfMeta, "dateLabel">,
  style = "",
): string {
  return `<footer style="display:flex;justify-content:space-between;color:${palette.footerText};font-size:12px;${style}">${signatureFooter(meta)}</footer>`;
}

const SUBJECT_SHORT_NAMES = new Map([
  ["هدیه‌های آسمانی", "هدیه"],
  ["مطالعات اجتماعی", "مطالعات"],
  ["کار و فناوری", "فناوری"],
  ["تفکر و پژوهش", "تفکر"],
]);

/** Not markup yet. */
export function cellText({ subjectName }: SchedulePdfCell): string {
  return SUBJECT_SHORT_NAMES.get(subjectName) ?? subjectName;
}

interface SubjectLook {
  dotWidth: number;
  textSize: number;
  /** What the text may take. */
  room: { width: number; height: number };
  style: string;
}

/** The subject behind a dot in its colour. */
export function dottedSubject(
  cell: SchedulePdfCell,
  { dotWidth, textSize, room, style }: SubjectLook,
): string {
  const text = cellText(cell);
  return `<div style="display:inline-flex;align-items:center;gap:8px;font-size:${fittingSize(text, textSize, room)}px;font-weight:600;${style}">
      <span style="flex:none;width:${dotWidth}px;height:${dotWidth}px;border-radius:50%;background:${safeColor(cell.subjectColor)}"></span>
      <span>${escapeHtml(text)}</span>
    </div>`;
}
