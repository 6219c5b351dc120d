import { currentTime } from "@/platform/clock";
import { escapeHtml } from "@/shell/print/escape-html";
import { shrinkUntil, textHeight } from "@/shell/print/fit-text";
import { type PdfPalette, TEACHER_WEEK_PALETTE } from "@/shell/print/palettes";
import { TeacherError } from "@/store/core/teacher-error";
import { formatShamsiDate } from "@/store/rules/dates";
import { toPersianDigits } from "@/store/rules/digits";
import { CURRENT_WEEK_LABEL } from "@/timetable/model/combined-week";
import {
  CLASS_TONES,
  type TeacherWeek,
  type TeacherWeekCell,
  type TeacherWeekEntry,
} from "@/timetable/model/teacher-week";
import { type PdfRenderOptions, type PdfResult, pdfFileName, renderHtmlToPdf } from "./html-pdf";
import { dayHeader, footerLine, lessonHeaders, printedPage, printedTable } from "./page-pieces";

export const TEACHER_WEEK_PDF_NAME = "برنامه‌ی هفتگی من";

/** The lessons of all classrooms as a file of one page. Its errors carry a sentence for the teacher. */
export async function generateTeacherWeekPdf(
  week: TeacherWeek,
  options: PdfRenderOptions = {},
): Promise<PdfResult> {
  if (week.sessionCount === 0) {
    throw new TeacherError("برنامه‌ای برای گرفتن PDF نیست؛ اول برای کلاس‌ها جلسه بگذار.");
  }
  const today = (options.today ?? currentTime)();
  const html = renderTeacherWeek(week, { dateLabel: formatShamsiDate(today) });
  return {
    blob: await renderHtmlToPdf(html, TEACHER_WEEK_PALETTE.pageBackground, options),
    fileName: pdfFileName(today, "dorvik-my-week"),
    templateName: TEACHER_WEEK_PDF_NAME,
  };
}

const TONES: readonly string[] = CLASS_TONES;

export function classColorFor({ classColors = [] }: PdfPalette, tone: string): string {
  const position = TONES.indexOf(tone);
  return classColors[Math.max(position, 0) % classColors.length] ?? "transparent";
}

export function renderTeacherWeek(
  week: TeacherWeek,
  meta: { dateLabel: string },
  palette: PdfPalette = TEACHER_WEEK_PALETTE,
): string {
  const size = textSize(week);
  const dot = (tone: string, width: number, top = 0) =>
    `<span style="flex:none;width:${width}px;height:${width}px;margin-top:${top}px;border-radius:50%;background:${classColorFor(palette, tone)}"></span>`;

  const counts = [
    `${toPersianDigits(week.classes.length)} کلاس`,
    `${toPersianDigits(week.sessionCount)} جلسه`,
    ...(week.conflictCount > 0 ? [`${toPersianDigits(week.conflictCount)} تداخل`] : []),
  ];
  const header = `<header style="padding:10px 22px;border-bottom:5px solid ${palette.accent};border-radius:14px;background:${palette.headerBand};color:${palette.headerText}">
      <div style="font-size:26px;font-weight:800">${TEACHER_WEEK_PDF_NAME}</div>
      <p style="font-size:13px">${counts.join("، ")}</p>
    </header>`;

  const legend = week.classes.map(
    ({ name, schoolName, tone }) =>
      `<span style="display:flex;align-items:center;gap:6px">${dot(tone, 10)}<span>${escapeHtml(name)}${schoolName ? ` · ${escapeHtml(schoolName)}` : ""}</span></span>`,
  );

  function chip({ className, subjectName, tone, weekParity }: TeacherWeekEntry): string {
    const remark = weekParity
      ? ` <span style="color:${palette.footerText};font-size:${size - 3}px">(${CURRENT_WEEK_LABEL[weekParity]})</span>`
      : "";
    return `<div style="display:flex;gap:5px;margin-top:3px;padding:2px 7px;border-radius:8px;background:${palette.chipBackground};font-size:${size}px;text-align:right">
        ${dot(tone, 9, (size - 2) * 0.675 - 4.5)}
        <span><b style="display:block;font-size:${size - 2}px;font-weight:700">${escapeHtml(className)}</b>${escapeHtml(subjectName)}${remark}</span>
      </div>`;
  }

  function lessonCell({ entries, conflict }: TeacherWeekCell): string {
    const border = conflict ? `2px solid ${palette.conflict}` : `1px solid ${palette.cellBorder}`;
    if (entries.length === 0) {
      return `<td style="border:${border};vertical-align:top;color:${palette.emptyCellText}">—</td>`;
    }
    const label = conflict
      ? `<div style="color:${palette.conflict};font-size:11px;font-weight:700">تداخل</div>`
      : "";
    return `<td style="padding:1px 4px 4px;border:${border};vertical-align:top">${label}${entries.map(chip).join("")}</td>`;
  }

  const head = `padding:6px 4px;border:1px solid ${palette.cellBorder};background:${palette.tableHeaderBackground};color:${palette.tableHeaderText};font-size:15px;font-weight:700`;
  const table = printedTable(
    "",
    dayHeader(`width:96px;${head}`) + lessonHeaders(week, head),
    week.days.map(({ dayName, cells }, index) => ({
      background: index % 2 === 1 ? palette.rowStripe : palette.pageBackground,
      cells: `<td style="border:1px solid ${palette.cellBorder};font-size:17px;font-weight:700">${escapeHtml(dayName)}</td>${cells.map(lessonCell).join("")}`,
    })),
  );

  return printedPage(
    palette,
    "gap:10px;padding:26px 36px",
    `${header}<div style="display:flex;flex-wrap:wrap;gap:2px 18px;font-size:13px">${legend.join("")}</div>${table}${footerLine(palette, meta, `padding-top:6px;border-top:1px solid ${palette.cellBorder}`)}`,
  );
}

/** One size for the whole page: by the fullest cell, and smaller where long names would push the last day off the paper. */
function textSize({ days, lessonNumbers, classes }: TeacherWeek): number {
  const mostEntries = Math.max(1, ...days.flatMap((day) => day.cells.map((cell) => cell.entries.length)));
  const largest = [17, 14][mostEntries - 1] ?? 12;

  const chipWidth = (1051 - 96) / lessonNumbers.length - 40;
  const legendText = classes
    .map(({ name, schoolName = "" }) => `${name}${schoolName}`.padEnd(8))
    .join("     ");
  const tableHeight = 560 - textHeight(legendText, 13, 1051);
  const cellHeight = (cell: TeacherWeekCell, size: number) =>
    cell.entries.reduce(
      (height, { className, subjectName, weekParity }) =>
        height +
        7 +
        textHeight(className, size - 2, chipWidth) +
        textHeight(weekParity ? `${subjectName} (فرد)` : subjectName, size, chipWidth),
      cell.conflict ? 22 : 7,
    );
  return shrinkUntil((size) => {
    const rows = days.map((day) => Math.max(0, ...day.cells.map((cell) => cellHeight(cell, size))));
    return rows.reduce((sum, height) => sum + height, 0) <= tableHeight;
  }, largest);
}
