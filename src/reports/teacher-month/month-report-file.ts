import { deliverOutputFile, type OutputDelivery, type OutputMode } from "@/shell/output/deliver-output-file";
import { type BinaryOutputFile, binaryFile } from "@/shell/output/output-file";
import type { TeacherMonthSummary } from "./month-summary-cache";
import type { TeacherMonthReport } from "./teacher-month-report";

export type MonthReportFormat = "pdf" | "image";

const WIDTH = 794;
/** A short report fills a sheet of A4; a long one is one longer page. */
const A4_HEIGHT = 1123;
const SCALE = 1.6;
const PAPER_WIDTH_MM = 210;

export function monthReportFileName({ month }: TeacherMonthReport, format: MonthReportFormat): string {
  return `dorvik-month-report-${month}.${format === "pdf" ? "pdf" : "jpg"}`;
}

export async function renderMonthReportCanvas(html: string): Promise<HTMLCanvasElement> {
  if (typeof document === "undefined") throw new Error("گرفتن خروجی فقط داخل اپ ممکن است.");
  const { drawHtml } = await import("@/shell/print/draw-html");
  return drawHtml(html, { width: WIDTH, scale: SCALE, background: "#ffffff" });
}

export async function buildMonthReportFile(
  report: TeacherMonthReport,
  classroomName: string,
  summary: TeacherMonthSummary | null,
  format: MonthReportFormat,
  renderCanvas = renderMonthReportCanvas,
): Promise<BinaryOutputFile> {
  const [{ monthReportHtml }, { encodeJpeg, writePdf }, { blobToBase64 }] = await Promise.all([
    import("./month-report-html"),
    import("@/shell/print/jpeg-pdf"),
    import("@/shell/print/blob-to-base64"),
  ]);
  const isPdf = format === "pdf";
  const html = monthReportHtml(report, classroomName, summary, isPdf ? A4_HEIGHT : 0);
  const jpeg = await encodeJpeg(await renderCanvas(html));
  const height = (PAPER_WIDTH_MM * jpeg.height) / jpeg.width;
  const content = isPdf ? writePdf([{ jpeg, width: PAPER_WIDTH_MM, height }]) : jpeg.data;
  return binaryFile({
    name: monthReportFileName(report, format),
    mime: isPdf ? "application/pdf" : "image/jpeg",
    base64: await blobToBase64(content),
  });
}

/** Never rejects. */
export async function deliverMonthReport(
  report: TeacherMonthReport,
  classroomName: string,
  summary: TeacherMonthSummary | null,
  format: MonthReportFormat,
  mode: OutputMode,
): Promise<OutputDelivery> {
  try {
    const file = await buildMonthReportFile(report, classroomName, summary, format);
    return await deliverOutputFile(file, mode, { keepEarlier: true });
  } catch {
    return { result: "error", location: "" };
  }
}
