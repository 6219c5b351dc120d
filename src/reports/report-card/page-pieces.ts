import { escapeHtml } from "@/shell/print/escape-html";
import type { PdfPalette } from "@/shell/print/palettes";
import { toPersianDigits } from "@/store/rules/digits";
import { attendedText, countText, pageLabel, scoreList, scoreText } from "./page-texts";
import type { ReportCardHeader } from "./report-card-header";
import type { SheetPage } from "./report-card-templates";

/** A sheet of A4 upright, at 96 pixels an inch. */
export const REPORT_PAGE = { width: 794, height: 1123 } as const;

/** Pushes what follows to the foot of the page. */
export const SPACE = '<div style="flex:1"></div>';

/** One sheet of paper. Everything on it is styled in place, for a drawn page sees no style sheet. */
export function reportPage(
  { pageBackground, cellText }: PdfPalette,
  padding: string,
  content: string,
): string {
  const { width, height } = REPORT_PAGE;
  return `<div data-rc-page dir="rtl" style="box-sizing:border-box;display:flex;flex-direction:column;width:${width}px;height:${height}px;padding:${padding};overflow:hidden;text-align:right;line-height:1.5;overflow-wrap:anywhere;background:${pageBackground};color:${cellText}">${content}</div>`;
}

/** A colour for each line in turn. */
export function stripe(colors: readonly [string, string], index: number): string {
  return colors[index % 2 === 0 ? 0 : 1];
}

interface TableLook {
  palette: PdfPalette;
  /** Of every cell. */
  cell: string;
  stripes: readonly [string, string];
}

interface Column<Row> {
  title: string;
  /** In percent of the table. */
  width: number;
  isStart?: boolean;
  /** Gives markup. */
  cell: (row: Row, index: number) => string;
}

interface TableRows<Row> {
  rows: readonly Row[];
  /** The place of the first row in the whole list. */
  from?: number;
  rowAttribute?: string;
}

/** The columns keep their widths whatever the rows hold, so that lines measured together are as high on pages of their own. */
export function reportTable<Row>(
  { palette, cell, stripes }: TableLook,
  columns: readonly Column<Row>[],
  { rows, from = 0, rowAttribute = "" }: TableRows<Row>,
): string {
  const head = `background:${palette.tableHeaderBackground};color:${palette.tableHeaderText};font-weight:700`;
  const align = ({ isStart }: Column<Row>) => (isStart ? "right" : "center");
  const heads = columns.map(
    (column) =>
      `<th style="${cell};${head};width:${column.width}%;text-align:${align(column)}">${column.title}</th>`,
  );
  const lines = rows.map((row, offset) => {
    const index = from + offset;
    const cells = columns.map(
      (column) => `<td style="${cell};text-align:${align(column)}">${column.cell(row, index)}</td>`,
    );
    return `<tr ${rowAttribute} style="background:${stripe(stripes, index)}">${cells.join("")}</tr>`;
  });
  return `<table style="width:100%;border-collapse:collapse;table-layout:fixed"><thead><tr>${heads.join("")}</tr></thead><tbody>${lines.join("")}</tbody></table>`;
}

export const lineNumber = (_: unknown, index: number) => toPersianDigits(index + 1);

/** The lines of a class in one subject that stand on this page. */
export function sheetTable(
  look: TableLook,
  { sheet, rowIndexes }: SheetPage,
  [examTitle, questionTitle]: readonly [string, string],
): string {
  return reportTable(
    look,
    [
      { title: "ردیف", width: 6, cell: lineNumber },
      { title: "نام", width: 23, isStart: true, cell: (row) => `<b>${escapeHtml(row.studentName)}</b>` },
      { title: examTitle, width: 20, cell: (row) => scoreList(row.examScores) },
      { title: questionTitle, width: 25, cell: (row) => scoreList(row.questionScores) },
      { title: "میانگین", width: 9, cell: (row) => `<b>${scoreText(row.average)}</b>` },
      { title: "حضور", width: 10, cell: (row) => attendedText(row.attendance) },
      { title: "تأخیر", width: 7, cell: (row) => countText(row.attendance.late) },
    ],
    {
      rows: rowIndexes.flatMap((index) => sheet.rows[index] ?? []),
      from: rowIndexes[0],
      rowAttribute: "data-rc-row",
    },
  );
}

export function footerLine(
  { footerText }: PdfPalette,
  { dateLabel }: ReportCardHeader,
  style: string,
  page?: SheetPage,
): string {
  const parts = ["ساخته‌شده با دورویک معلم", escapeHtml(dateLabel), page ? pageLabel(page) : ""];
  const shown = parts.filter((part) => part !== "").map((part) => `<span>${part}</span>`);
  return `<footer style="display:flex;justify-content:space-between;color:${footerText};${style}">${shown.join("")}</footer>`;
}
