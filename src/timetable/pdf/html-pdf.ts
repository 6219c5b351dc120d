import { currentTime } from "@/platform/clock";
import { TeacherError } from "@/store/core/teacher-error";
import { jalaliDateString, jalaliOfDate } from "@/store/rules/dates";

/** A sheet of A4 on its side, at 96 pixels an inch. */
export const A4_LANDSCAPE = { widthPx: 1123, heightPx: 794 } as const;

export const PDF_RENDER_SCALE = 1.6;

export interface PdfRenderOptions {
  today?: () => Date;
  /** In place of the browser's own drawing. */
  renderCanvas?: (html: string, background: string) => Promise<HTMLCanvasElement>;
}

export interface PdfResult {
  blob: Blob;
  fileName: string;
  /** What the teacher calls the look of the page. */
  templateName: string;
}

const NO_PAGE = "گرفتن PDF فقط داخل اپ ممکن است.";
const FAILED = "ساخت PDF ناموفق ماند؛ دوباره تلاش کن. اگر تکرار شد، چند صفحه‌ی دیگر اپ را ببند.";

/** Makes a file of one page. Its errors carry a sentence for the teacher. */
export async function renderHtmlToPdf(
  html: string,
  background: string,
  { renderCanvas = renderHtmlToCanvas }: PdfRenderOptions = {},
): Promise<Blob> {
  try {
    const canvas = await renderCanvas(html, background);
    const { encodeJpeg, writePdf } = await import("@/shell/print/jpeg-pdf");
    return writePdf([{ jpeg: await encodeJpeg(canvas), width: 297, height: 210 }]);
  } catch (error) {
    if (error instanceof Error && error.message === NO_PAGE) throw error;
    throw new TeacherError(FAILED, { cause: error });
  }
}

async function renderHtmlToCanvas(html: string, background: string): Promise<HTMLCanvasElement> {
  if (typeof document === "undefined") throw new TeacherError(NO_PAGE);
  const { drawHtml } = await import("@/shell/print/draw-html");
  return drawHtml(html, {
    width: A4_LANDSCAPE.widthPx,
    height: A4_LANDSCAPE.heightPx,
    scale: PDF_RENDER_SCALE,
    background,
  });
}

export function pdfFileName(date: Date = currentTime(), prefix = "dorvik-schedule"): string {
  return `${prefix}-${jalaliDateString(jalaliOfDate(date))}.pdf`;
}
