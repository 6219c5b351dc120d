import type { PdfPalette } from "@/shell/print/palettes";
import {
  dayAccent,
  dayHeader,
  dottedSubject,
  footerLine,
  lessonCountText,
  lessonHeaders,
  lessonRows,
  metaLineParts,
  parityLegend,
  printedPage,
  printedTable,
  SCHEDULE_TITLE,
  type SchedulePdfMeta,
} from "./page-pieces";
import type { SchedulePdfData } from "./schedule-pdf-data";

export function renderModernPage(data: SchedulePdfData, meta: SchedulePdfMeta, palette: PdfPalette): string {
  const chip = `border:1px solid ${palette.cellBorder};background:${palette.chipBackground}`;
  const pill = "padding:3px 12px;border-radius:99px;font-size:13px;font-weight:600";
  const [count, legend] = [lessonCountText(data), parityLegend(data)];
  const pills = [
    ...metaLineParts(meta).map(
      (part) => `<span style="${pill};${chip};color:${palette.cellText}">${part}</span>`,
    ),
    count && `<span style="${pill};background:${palette.accent};color:${palette.headerText}">${count}</span>`,
    legend && `<span style="${pill};border:1px dashed ${palette.accent}">${legend}</span>`,
  ];
  const room = { width: 925 / data.lessonCount - 56, height: 76 };

  const header = `<header style="position:relative;padding:24px 44px 40px;background:${palette.headerGradient ?? palette.headerBand};color:${palette.headerText}">
      <div style="font-size:27px;font-weight:800">${SCHEDULE_TITLE}</div>
      <div style="display:flex;flex-wrap:wrap;gap:8px;padding-top:8px">${pills.join("")}</div>
      <svg width="1123" height="24" viewBox="0 0 1123 24" style="position:absolute;bottom:-1px;left:0"><path d="M0 14c187-18 374-18 561 0s374 14 562-4v14H0Z" fill="${palette.pageBackground}"/></svg>
    </header>`;

  const head = `padding:9px 4px;background:${palette.tableHeaderBackground};color:${palette.tableHeaderText};font-size:15px;font-weight:700`;
  const table = printedTable(
    "",
    dayHeader(`width:110px;${head}`) + lessonHeaders(data, head),
    lessonRows(data, {
      background: (index) => (index % 2 === 1 ? palette.rowStripe : palette.pageBackground),
      day: (name, index) =>
        `<td style="border-right:5px solid ${dayAccent(palette, index)};font-size:16px;font-weight:700">${name}</td>`,
      lesson: (cell) =>
        `<td style="padding:4px 6px">${dottedSubject(cell, { dotWidth: 9, textSize: 18, room, style: `padding:6px 12px;border-radius:14px;${chip}` })}</td>`,
      free: `<td style="color:${palette.emptyCellText}">—</td>`,
    }),
  );

  return printedPage(
    palette,
    "",
    `${header}<div style="display:flex;flex:1;min-height:0;flex-direction:column;gap:12px;padding:8px 44px 32px">${table}${footerLine(palette, meta)}</div>`,
  );
}
