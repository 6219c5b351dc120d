import { escapeHtml } from "@/shell/print/escape-html";
import { MINIMAL_PALETTE as COLORS } from "@/shell/print/palettes";
import { footerLine, lineNumber, reportPage, reportTable, SPACE, sheetTable } from "./page-pieces";
import {
  attendanceCells,
  classLine,
  countText,
  levelNote,
  markText,
  markTitle,
  metaLine,
  titleText,
} from "./page-texts";
import type { ReportCardHeader } from "./report-card-header";
import type { SheetPage } from "./report-card-templates";
import type { StudentReportCard, SubjectCardRow } from "./student-cards";
import type { SubjectSheet } from "./subject-sheet";

/* Black and grey: it survives a photocopier. */

const BORDER = `1px solid ${COLORS.cellBorder}`;
const STRIPES = [COLORS.pageBackground, COLORS.rowStripe] as const;

export function renderFormalCard(card: StudentReportCard, header: ReportCardHeader): string {
  const table = reportTable<SubjectCardRow>(
    { palette: COLORS, cell: `border:${BORDER};padding:6px 10px;font-size:14px`, stripes: STRIPES },
    [
      { title: "ردیف", width: 9, cell: lineNumber },
      { title: "درس", width: 41, isStart: true, cell: (row) => `<b>${escapeHtml(row.name)}</b>` },
      {
        title: markTitle(header),
        width: 36,
        cell(row) {
          const note = levelNote(row);
          return `<b>${markText(row)}</b>${note && ` <span style="font-size:12px">(${note})</span>`}`;
        },
      },
      { title: "شمار ثبت", width: 14, cell: ({ count }) => countText(count) },
    ],
    card,
  );
  const days = attendanceCells(card.attendance).map(
    ({ label, value }) =>
      `<td style="border:${BORDER};padding:7px 6px;text-align:center"><div style="font-size:12px">${label}</div><b style="font-size:15px">${value}</b></td>`,
  );
  return reportPage(
    COLORS,
    "36px 44px",
    `${formalHeader(header)}
    <p style="margin:0 0 12px;font-size:16px">نام دانش‌آموز: <b>${escapeHtml(card.studentName)}</b></p>
    ${table}
    <div style="margin:20px 0 8px;font-size:15px;font-weight:700">حضور و غیاب</div>
    <table style="width:100%;border-collapse:collapse;table-layout:fixed"><tbody><tr>${days.join("")}</tr></tbody></table>
    ${SPACE}${signatures(header)}${footerLine(COLORS, header, "font-size:11px")}`,
  );
}

export function renderFormalSheet(page: SheetPage, header: ReportCardHeader): string {
  const table = sheetTable(
    { palette: COLORS, cell: `border:${BORDER};padding:4px 6px;font-size:12.5px`, stripes: STRIPES },
    page,
    ["نمره‌های آزمون", "نمره‌های پرسش"],
  );
  return reportPage(
    COLORS,
    "32px 36px",
    `${formalHeader(header, page.sheet)}${table}
    ${page.isLast ? `<p style="margin:10px 0 0;font-size:13px">${classLine(page.sheet)}</p>` : ""}
    ${SPACE}${signatures(header)}${footerLine(COLORS, header, "font-size:11px", page)}`,
  );
}

function formalHeader(header: ReportCardHeader, sheet?: SubjectSheet): string {
  const { schoolName } = header;
  return `<header style="margin-bottom:16px;padding-bottom:10px;border-bottom:2px solid ${COLORS.headerBand};text-align:center">
    ${schoolName ? `<div style="font-size:14px">${escapeHtml(schoolName)}</div>` : ""}
    <div style="margin:0;font-size:24px;font-weight:800">${titleText(header, sheet)}</div>
    <div style="color:${COLORS.footerText};font-size:13px">${metaLine(header)}</div>
  </header>`;
}

function signatures({ teacherName = "" }: ReportCardHeader): string {
  const boxes = [
    ["امضای معلم", escapeHtml(teacherName)],
    ["امضای ولی", ""],
    ["مهر مدرسه", ""],
  ].map(
    ([label, name]) =>
      `<div style="flex:1;padding:8px 10px 12px;border:${BORDER};text-align:center">
        <b>${label}</b><div style="min-height:20px">${name}</div>
        <div style="height:30px;border-bottom:1px solid ${COLORS.footerText}"></div>
      </div>`,
  );
  return `<section style="display:flex;gap:12px;margin:14px 0 12px;font-size:13px">${boxes.join("")}</section>`;
}
