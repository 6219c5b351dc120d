import { escapeHtml } from "@/shell/print/escape-html";
import { fittingSize } from "@/shell/print/fit-text";
import type { PdfPalette } from "@/shell/print/palettes";
import {
  cellText,
  dayHeader,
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

/** Saves ink and survives a photocopier: no colour says anything here. */
export function renderMinimalPage(data: SchedulePdfData, meta: SchedulePdfMeta, palette: PdfPalette): string {
  const border = `border:1px solid ${palette.cellBorder}`;
  const metaLine = [...metaLineParts(meta), lessonCountText(data)].filter((part) => part !== "");
  const legend = parityLegend(data);
  const room = { width: 925 / data.lessonCount - 14, height: 92 };

  const header = `<header>
      <div style="font-size:27px;font-weight:800">${SCHEDULE_TITLE}</div>
      <p style="padding-bottom:8px;border-bottom:3px double ${palette.cellText};font-size:14px">${metaLine.join(" · ")}</p>
      ${legend && `<p style="padding-top:6px;color:${palette.footerText};font-size:12px">${legend}</p>`}
    </header>`;

  const head = `${border};padding:8px 4px;background:${palette.tableHeaderBackground};color:${palette.tableHeaderText};font-size:16px;font-weight:700`;
  const table = printedTable(
    "",
    dayHeader(`width:110px;${head}`) + lessonHeaders(data, head),
    lessonRows(data, {
      day: (name) =>
        `<td style="${border};background:${palette.rowStripe};font-size:20px;font-weight:700">${name}</td>`,
      lesson: (cell) => {
        const text = cellText(cell);
        return `<td style="${border};padding:4px 6px;font-size:${fittingSize(text, 27, room)}px">${escapeHtml(text)}</td>`;
      },
      free: `<td style="${border};color:${palette.emptyCellText}">—</td>`,
    }),
  );

  return printedPage(
    palette,
    `gap:12px;padding:30px 44px;box-shadow:inset 0 10px ${palette.headerBand}`,
    header + table + footerLine(palette, meta, `padding-top:8px;border-top:1px solid ${palette.cellBorder}`),
  );
}
