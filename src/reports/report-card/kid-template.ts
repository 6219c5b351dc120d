import { escapeHtml } from "@/shell/print/escape-html";
import { KID_PALETTE as COLORS } from "@/shell/print/palettes";
import type { PerformanceLevel } from "@/store/core/records";
import { toPersianDigits } from "@/store/rules/digits";
import { footerLine, reportPage, SPACE, sheetTable } from "./page-pieces";
import {
  attendanceCells,
  classLine,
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

const ACCENTS = COLORS.dayAccents ?? [COLORS.accent];
const CHIP = COLORS.chipBackground ?? COLORS.pageBackground;
const BORDER = `1px solid ${COLORS.cellBorder}`;
const PADDING = "28px 34px";
const CAPTION = `margin:0 4px 6px;color:${COLORS.headerText};font-size:13px;font-weight:700`;
const BAND = `<div style="flex:none;height:8px;border-radius:4px;background:${COLORS.headerGradient ?? COLORS.headerBand}"></div>`;

/** The places of their colours among the accents. */
const LEVEL_ACCENTS: Readonly<Record<PerformanceLevel, number>> = {
  veryGood: 2,
  good: 3,
  acceptable: 0,
  needsEffort: 1,
};

export function renderKidCard(card: StudentReportCard, header: ReportCardHeader): string {
  const chips = attendanceCells(card.attendance).map(
    ({ label, value }, index) =>
      `<div style="flex:1;padding:8px 6px;border:${BORDER};border-top:5px solid ${accent(index)};border-radius:12px;background:${CHIP};text-align:center">
        <div style="font-size:12px">${label}</div><b style="font-size:16px">${value}</b>
      </div>`,
  );
  return reportPage(
    COLORS,
    PADDING,
    `${kidHeader(header)}
    <div style="margin:0 auto 12px;padding:5px 26px;border-radius:999px;background:${COLORS.tableHeaderBackground};color:${COLORS.tableHeaderText};font-size:20px;font-weight:800">${escapeHtml(card.studentName)}</div>
    <p style="${CAPTION}">${markTitle(header)}</p>
    <div style="display:flex;flex-direction:column;gap:6px">${card.rows.map(subjectCard).join("")}</div>
    <p style="${CAPTION};margin-top:16px">حضور و غیاب</p>
    <div style="display:flex;gap:10px">${chips.join("")}</div>
    ${SPACE}${signatures(header)}${kidFooter(header)}`,
  );
}

export function renderKidSheet(page: SheetPage, header: ReportCardHeader): string {
  const table = sheetTable(
    {
      palette: COLORS,
      cell: `border-bottom:${BORDER};padding:4px 6px;font-size:12.5px`,
      stripes: [COLORS.rowStripe, CHIP],
    },
    page,
    ["آزمون", "پرسش"],
  );
  return reportPage(
    COLORS,
    PADDING,
    `${kidHeader(header, page.sheet)}
    <div style="overflow:hidden;border:2px solid ${COLORS.cellBorder};border-radius:12px">${table}</div>
    ${page.isLast ? `<p style="margin:10px 4px 0;font-size:13px">${classLine(page.sheet)}</p>` : ""}
    ${SPACE}${signatures(header)}${kidFooter(header, page)}`,
  );
}

function accent(index: number): string {
  return ACCENTS[index % ACCENTS.length] ?? COLORS.accent;
}

function subjectCard(row: SubjectCardRow, index: number): string {
  const { name, level, count } = row;
  const color = level ? accent(LEVEL_ACCENTS[level]) : COLORS.rowStripe;
  const mark = [markText(row), levelNote(row)].filter((part) => part !== "").join("، ");
  return `<div style="display:flex;align-items:center;gap:12px;padding:6px 14px;border:${BORDER};border-radius:12px;background:${CHIP};font-size:16px">
    <span style="flex:none;width:12px;height:12px;border-radius:50%;background:${accent(index)}"></span>
    <b style="flex:1;min-width:0">${escapeHtml(name)}</b>
    <span style="flex:none;font-size:12px">${count > 0 ? `${toPersianDigits(count)} ثبت` : "بی ثبت"}</span>
    <b style="flex:none;width:190px;padding:2px 10px;border-radius:999px;background:${color};font-size:14px;text-align:center">${mark}</b>
  </div>`;
}

function kidHeader(header: ReportCardHeader, sheet?: SubjectSheet): string {
  const { schoolName } = header;
  return `${BAND}<header style="margin:12px 0 14px;color:${COLORS.headerText};text-align:center">
    ${schoolName ? `<div style="font-size:14px;font-weight:600">${escapeHtml(schoolName)}</div>` : ""}
    <div style="margin:0;font-size:30px;font-weight:800;line-height:1.4">${titleText(header, sheet)}</div>
    <div style="color:${COLORS.cellText};font-size:13px">${metaLine(header)}</div>
  </header>`;
}

function signatures({ teacherName = "" }: ReportCardHeader): string {
  const box = (label: string, name: string) =>
    `<div style="flex:1;height:76px;padding:8px 14px;border:2px dashed ${COLORS.accent};border-radius:12px"><b>${label}</b><div>${name}</div></div>`;
  return `<section style="display:flex;gap:14px;margin:14px 0 10px;font-size:13px">${box("امضای معلم", escapeHtml(teacherName))}${box("امضای ولی", "")}</section>`;
}

function kidFooter(header: ReportCardHeader, page?: SheetPage): string {
  return footerLine(COLORS, header, "margin-bottom:8px;font-size:11px", page) + BAND;
}
