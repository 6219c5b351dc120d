import { escapeHtml } from "@/shell/print/escape-html";
import { CLASSIC_PALETTE as COLORS } from "@/shell/print/palettes";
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

/* Small type and thin rules: the most on the least paper. */

const BORDER = `1px solid ${COLORS.cellBorder}`;
const STRIPES = [COLORS.pageBackground, COLORS.rowStripe] as const;
const BOX = `margin-top:10px;padding:8px 12px;border-radius:8px;background:${COLORS.rowStripe}`;

export function renderCompactCard(card: StudentReportCard, header: ReportCardHeader): string {
  const table = reportTable<SubjectCardRow>(
    { palette: COLORS, cell: `border-bottom:${BORDER};padding:5px 8px;font-size:13px`, stripes: STRIPES },
    [
      { title: "ردیف", width: 8, cell: lineNumber },
      { title: "درس", width: 36, isStart: true, cell: (row) => `<b>${escapeHtml(row.name)}</b>` },
      { title: markTitle(header), width: 24, cell: (row) => `<b>${markText(row)}</b>` },
      {
        title: header.scale === "numeric20" ? "سطح" : "—",
        width: 20,
        cell: (row) => levelNote(row) || "—",
      },
      { title: "شمار ثبت", width: 12, cell: ({ count }) => countText(count) },
    ],
    card,
  );
  const days = attendanceCells(card.attendance).map(
    ({ label, value }) => `<span>${label}: <b>${value}</b></span>`,
  );
  return reportPage(
    COLORS,
    "28px 32px",
    `${compactHeader(header)}
    <p style="margin:0 0 8px;font-size:14px">نام دانش‌آموز: <b>${escapeHtml(card.studentName)}</b></p>
    ${table}
    <div style="${BOX};display:flex;flex-wrap:wrap;gap:4px 22px;font-size:13px"><b>حضور و غیاب</b>${days.join("")}</div>
    ${SPACE}${signatures(header)}${compactFooter(header)}`,
  );
}

export function renderCompactSheet(page: SheetPage, header: ReportCardHeader): string {
  const table = sheetTable(
    { palette: COLORS, cell: `border-bottom:${BORDER};padding:1px 6px;font-size:11.5px`, stripes: STRIPES },
    page,
    ["نمره‌های آزمون", "نمره‌های پرسش"],
  );
  return reportPage(
    COLORS,
    "26px 30px",
    `${compactHeader(header, page.sheet)}${table}
    ${page.isLast ? `<div style="${BOX};font-size:12px">${classLine(page.sheet)}</div>` : ""}
    ${SPACE}${signatures(header)}${compactFooter(header, page)}`,
  );
}

function compactHeader(header: ReportCardHeader, sheet?: SubjectSheet): string {
  const { schoolName = "" } = header;
  return `<header style="margin-bottom:10px">
    <div style="display:flex;align-items:center;justify-content:space-between;gap:16px;padding:8px 14px;border-radius:8px;background:${COLORS.headerBand};color:${COLORS.headerText}">
      <div style="margin:0;font-size:18px;font-weight:800">${titleText(header, sheet)}</div>
      <span style="font-size:13px">${escapeHtml(schoolName)}</span>
    </div>
    <div style="margin-top:8px;padding-right:8px;border-right:4px solid ${COLORS.accent};color:${COLORS.footerText};font-size:12px">${metaLine(header)}</div>
  </header>`;
}

function signatures({ teacherName }: ReportCardHeader): string {
  const half = (label: string) =>
    `<div style="display:flex;flex:1;align-items:flex-end;gap:8px"><span>${label}:</span><span style="flex:1;min-width:80px;border-bottom:1.5px dotted ${COLORS.footerText}"></span></div>`;
  const teacher = teacherName ? `امضای معلم (${escapeHtml(teacherName)})` : "امضای معلم";
  return `<section style="display:flex;gap:28px;margin:22px 0 10px;font-size:12px">${half(teacher)}${half("امضای ولی")}</section>`;
}

function compactFooter(header: ReportCardHeader, page?: SheetPage): string {
  return footerLine(COLORS, header, `padding-top:6px;border-top:${BORDER};font-size:10.5px`, page);
}
