import { layOutHtml } from "@/shell/print/draw-html";
import { REPORT_PAGE } from "./page-pieces";
import type { ReportCardHeader } from "./report-card-header";
import { type ReportCardTemplate, type SheetPage, wholeSheet } from "./report-card-templates";
import type { SubjectSheet } from "./subject-sheet";

interface SheetMeasures {
  /** Of the students' lines, from the top. */
  rowHeights: number[];
  /** Of all that stands around them. */
  chromeHeight: number;
}

/** Kept free at the foot of a page, for heights that come out a fraction larger in the drawing. */
const RESERVE = 6;

export function measureSheetRows(html: string): Promise<SheetMeasures> {
  return layOutHtml(html, REPORT_PAGE.width, (frame) => {
    const page = frame.querySelector<HTMLElement>("[data-rc-page]");
    if (!page) throw new Error("There is no page to measure.");
    page.style.height = "auto";
    const heightOf = (element: Element) => element.getBoundingClientRect().height;
    const rowHeights = Array.from(page.querySelectorAll("[data-rc-row]"), heightOf);
    return { rowHeights, chromeHeight: heightOf(page) - rowHeights.reduce((sum, height) => sum + height, 0) };
  });
}

/** Cuts a class's sheet into pages between its lines. A line higher than a page gets one of its own. */
export async function paginateSubjectSheet(
  sheet: SubjectSheet,
  header: ReportCardHeader,
  template: ReportCardTemplate,
  { measureRows = measureSheetRows }: { measureRows?: typeof measureSheetRows } = {},
): Promise<SheetPage[]> {
  // Measured with all that any page may carry: the class's mean of the last one and the number of one among several.
  const fullest = { ...wholeSheet(sheet), pageCount: 2 };
  const { rowHeights, chromeHeight } = await measureRows(template.renderSecondary(fullest, header));
  const room = REPORT_PAGE.height - chromeHeight - RESERVE;
  const pages: number[][] = [];
  let used = 0;
  for (const index of sheet.rows.keys()) {
    const height = rowHeights[index] ?? 0;
    const page = pages.at(-1);
    if (page && used + height <= room) {
      page.push(index);
      used += height;
    } else {
      pages.push([index]);
      used = height;
    }
  }
  return pages.map((rowIndexes, index) => ({
    sheet,
    rowIndexes,
    page: index + 1,
    pageCount: pages.length,
    isLast: index === pages.length - 1,
  }));
}
