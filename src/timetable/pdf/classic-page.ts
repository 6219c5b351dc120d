import type { PdfPalette } from "@/shell/print/palettes";
import {
  dayHeader,
  dottedSubject,
  footerLine,
  lessonCountText,
  lessonHeaderCells,
  lessonRows,
  metaLineParts,
  parityLegend,
  printedPage,
  printedTable,
  SCHEDULE_TITLE,
  type SchedulePdfMeta,
} from "./page-pieces";
import type { SchedulePdfData } from "./schedule-pdf-data";

const OPEN_BOOK =
  '<svg width="32" height="32" viewBox="0 0 24 24" fill="none" stroke="currentColor" stroke-width="1.8" stroke-linecap="round" stroke-linejoin="round"><path d="M12 6.500C10 5 6.500 4.500 3 5v13c3.500-.500 7 0 9 1.500 2-1.500 5.500-2 9-1.500V5c-3.500-.500-7 0-9 1.500Zm0 0v13"/></svg>';

export function renderClassicPage(data: SchedulePdfData, meta: SchedulePdfMeta, palette: PdfPalette): string {
  const border = `border:1px solid ${palette.cellBorder}`;
  const metaLine = [...metaLineParts(meta), lessonCountText(data)].filter((part) => part !== "");
  const legend = parityLegend(data);
  const room = { width: 917 / data.lessonCount - 32, height: 86 };

  const header = `<header style="display:flex;align-items:center;gap:18px;padding:12px 22px;border-bottom:5px solid ${palette.accent};border-radius:16px;background:linear-gradient(135deg,${palette.headerBand},${palette.tableHeaderBackground});color:${palette.headerText}">
      <span style="display:flex;flex:none;align-items:center;justify-content:center;width:58px;height:58px;border-radius:50%;background:${palette.accent}">${OPEN_BOOK}</span>
      <div>
        <div style="font-size:26px;font-weight:700">${SCHEDULE_TITLE}</div>
        <p style="font-size:14px">${metaLine.join('<span style="opacity:0.6"> · </span>')}</p>
        ${legend && `<p style="font-size:12px">${legend}</p>`}
      </div>
    </header>`;

  const table = printedTable(
    `border:2px solid ${palette.headerBand}`,
    dayHeader(`width:110px;background:${palette.headerBand};color:${palette.headerText};font-size:16px`) +
      lessonHeaderCells(data),
    lessonRows(data, {
      background: (index) => (index % 2 === 1 ? palette.rowStripe : "transparent"),
      day: (name) =>
        `<td style="${border};background:${palette.rowStripe};font-size:15px;font-weight:700">${name}</td>`,
      lesson: (cell) =>
        `<td style="${border};padding:4px 6px">${dottedSubject(cell, { dotWidth: 10, textSize: 26, room, style: "" })}</td>`,
      free: `<td style="${border};color:${palette.emptyCellText}">—</td>`,
    }),
  );

  return printedPage(palette, "gap:14px;padding:36px 48px", header + table + footerLine(palette, meta));
}
