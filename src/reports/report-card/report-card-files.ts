import { currentTime } from "@/platform/clock";
import { blobToBase64 } from "@/shell/print/blob-to-base64";
import { encodeJpeg, type Jpeg, writePdf } from "@/shell/print/jpeg-pdf";
import { TeacherError } from "@/store/core/teacher-error";
import { jalaliDateString, jalaliOfDate } from "@/store/rules/dates";
import { encodePng, type PageDrawing, renderPageImages, renderStackedPng } from "./page-images";
import type { ReportCardHeader } from "./report-card-header";
import { getReportCardTemplate, type ReportCardTemplate } from "./report-card-templates";
import { type measureSheetRows, paginateSubjectSheet } from "./sheet-pages";
import type { StudentReportCard } from "./student-cards";
import type { SubjectSheet } from "./subject-sheet";

interface ReportCardFileOptions {
  today?: () => Date;
  onProgress?: (done: number, total: number) => void;
  /** In place of the browser's own layout. */
  measureRows?: typeof measureSheetRows;
}

export interface ReportCardPdf {
  blob: Blob;
  fileName: string;
  pageCount: number;
}

export interface ReportCardPng {
  base64: string;
  fileName: string;
}

const NO_STUDENTS = "دانش‌آموزی برای کارنامه نیست.";
const OUTSIDE_APP_TEXT = "گرفتن کارنامه فقط داخل اپ ممکن است.";
const RENDER_FAILURE_TEXT =
  "ساخت کارنامه ناموفق ماند؛ دوباره تلاش کن. اگر تکرار شد، چند صفحه‌ی دیگر اپ را ببند.";

/** A page for each card. With an `index` the file's name says whose card it is. */
export async function generateStudentCardsPdf(
  cards: readonly StudentReportCard[],
  header: ReportCardHeader,
  templateId: string,
  { index, ...options }: ReportCardFileOptions & { index?: number } = {},
): Promise<ReportCardPdf> {
  if (!cards.length) throw new TeacherError(NO_STUDENTS);
  const template = getReportCardTemplate(templateId);
  const fileName = reportCardFileName(dateOf(options), "pdf", index);
  const pages = cards.map((card) => template.renderPrimary(card, header));
  return draw(async () => ({
    blob: await buildPdf(drawingOf(template, pages), options),
    fileName,
    pageCount: pages.length,
  }));
}

export async function generateStudentCardPng(
  card: StudentReportCard,
  header: ReportCardHeader,
  templateId: string,
  index: number,
  options: ReportCardFileOptions = {},
): Promise<ReportCardPng> {
  const template = getReportCardTemplate(templateId);
  const fileName = reportCardFileName(dateOf(options), "png", index);
  const drawing = drawingOf(template, [template.renderPrimary(card, header)]);
  return draw(async () => {
    const [base64 = ""] = await renderPageImages(drawing, async (page) =>
      blobToBase64(await encodePng(page)),
    );
    return { base64, fileName };
  });
}

export async function generateSubjectSheetPdf(
  sheet: SubjectSheet,
  header: ReportCardHeader,
  templateId: string,
  options: ReportCardFileOptions = {},
): Promise<ReportCardPdf> {
  if (!sheet.rows.length) throw new TeacherError(NO_STUDENTS);
  const template = getReportCardTemplate(templateId);
  const fileName = reportCardFileName(dateOf(options), "pdf");
  return draw(async () => {
    const pages = await sheetPages(sheet, header, template, options);
    return { blob: await buildPdf(drawingOf(template, pages), options), fileName, pageCount: pages.length };
  });
}

/** One picture, however many pages the sheet has. */
export async function generateSubjectSheetPng(
  sheet: SubjectSheet,
  header: ReportCardHeader,
  templateId: string,
  options: ReportCardFileOptions = {},
): Promise<ReportCardPng> {
  if (!sheet.rows.length) throw new TeacherError(NO_STUDENTS);
  const template = getReportCardTemplate(templateId);
  const fileName = reportCardFileName(dateOf(options), "png");
  return draw(async () => {
    const pages = await sheetPages(sheet, header, template, options);
    return { base64: await blobToBase64(await renderStackedPng(drawingOf(template, pages))), fileName };
  });
}

/** dorvik-report-card-1405-08-18-07.pdf */
export function reportCardFileName(date: Date, extension: "pdf" | "png", index?: number): string {
  const suffix = index === undefined ? "" : `-${String(index).padStart(2, "0")}`;
  return `dorvik-report-card-${jalaliDateString(jalaliOfDate(date))}${suffix}.${extension}`;
}

function dateOf({ today = currentTime }: ReportCardFileOptions): Date {
  return today();
}

function drawingOf({ palette }: ReportCardTemplate, pages: readonly string[]): PageDrawing {
  return { pages, background: palette.pageBackground };
}

async function sheetPages(
  sheet: SubjectSheet,
  header: ReportCardHeader,
  template: ReportCardTemplate,
  options: ReportCardFileOptions,
): Promise<string[]> {
  const pages = await paginateSubjectSheet(sheet, header, template, options);
  return pages.map((page) => template.renderSecondary(page, header));
}

async function buildPdf(drawing: PageDrawing, { onProgress }: ReportCardFileOptions): Promise<Blob> {
  const total = drawing.pages.length;
  const images = await renderPageImages(drawing, encodeJpeg, (done) => onProgress?.(done, total));
  return writePdf(images.map((jpeg: Jpeg) => ({ jpeg, width: 210, height: 297 })));
}

/** Whatever goes wrong in a drawing, mostly for want of memory, the teacher reads what she can do. */
async function draw<File>(work: () => Promise<File>): Promise<File> {
  if (typeof document === "undefined") throw new TeacherError(OUTSIDE_APP_TEXT);
  try {
    return await work();
  } catch (error) {
    throw new TeacherError(RENDER_FAILURE_TEXT, { cause: error });
  }
}
