import { CLASSIC_PALETTE, KID_PALETTE, MINIMAL_PALETTE, type PdfPalette } from "@/shell/print/palettes";
import { TeacherError } from "@/store/core/teacher-error";
import { renderCompactCard, renderCompactSheet } from "./compact-template";
import { renderFormalCard, renderFormalSheet } from "./formal-template";
import { renderKidCard, renderKidSheet } from "./kid-template";
import type { ReportCardHeader } from "./report-card-header";
import type { StudentReportCard } from "./student-cards";
import type { SubjectSheet } from "./subject-sheet";

export type ReportCardTemplateId = "formal" | "kid" | "compact";

/** The part of a class's sheet that fits on one page. */
export interface SheetPage {
  sheet: SubjectSheet;
  /** The places of this page's lines in the whole sheet. */
  rowIndexes: readonly number[];
  /** From 1. */
  page: number;
  pageCount: number;
  isLast: boolean;
}

export interface ReportCardTemplate {
  id: ReportCardTemplateId;
  name: string;
  description: string;
  palette: PdfPalette;
  /** An elementary student's card as markup, one page. */
  renderPrimary(card: StudentReportCard, header: ReportCardHeader): string;
  /** A page of a secondary class's sheet. */
  renderSecondary(page: SheetPage, header: ReportCardHeader): string;
}

export const REPORT_CARD_TEMPLATES: readonly ReportCardTemplate[] = [
  {
    id: "formal",
    name: "رسمی ساده",
    description: "سیاه‌وسفید با جدول خط‌دار و جای امضا؛ مناسب چاپ و فتوکپی",
    palette: MINIMAL_PALETTE,
    renderPrimary: renderFormalCard,
    renderSecondary: renderFormalSheet,
  },
  {
    id: "kid",
    name: "رنگی کودکانه",
    description: "شاد و رنگی با کارت هر درس؛ برای ابتدایی و چاپ رنگی",
    palette: KID_PALETTE,
    renderPrimary: renderKidCard,
    renderSecondary: renderKidSheet,
  },
  {
    id: "compact",
    name: "جدولی فشرده",
    description: "قلم کوچک و ردیف راه‌راه؛ کل کلاس در کمترین صفحه (پیشنهاد متوسطه)",
    palette: CLASSIC_PALETTE,
    renderPrimary: renderCompactCard,
    renderSecondary: renderCompactSheet,
  },
];

export function getReportCardTemplate(id: string): ReportCardTemplate {
  const template = REPORT_CARD_TEMPLATES.find((candidate) => candidate.id === id);
  if (!template) throw new TeacherError("قالب انتخابی یافت نشد.");
  return template;
}

/** The whole sheet as if the paper had no end. */
export function wholeSheet(sheet: SubjectSheet): SheetPage {
  return { sheet, rowIndexes: sheet.rows.map((_, index) => index), page: 1, pageCount: 1, isLast: true };
}
