import {
  CLASSIC_PALETTE,
  KID_PALETTE,
  MINIMAL_PALETTE,
  MODERN_PALETTE,
  type PdfPalette,
} from "@/shell/print/palettes";
import { renderClassicPage } from "./classic-page";
import { renderKidPage } from "./kid-page";
import { renderMinimalPage } from "./minimal-page";
import { renderModernPage } from "./modern-page";
import type { SchedulePdfMeta } from "./page-pieces";
import type { SchedulePdfData } from "./schedule-pdf-data";

export interface SchedulePdfTemplate {
  id: string;
  name: string;
  description: string;
  printerFriendly: boolean;
  palette: PdfPalette;
  /** The whole page as markup, for a file or for its preview. */
  render(data: SchedulePdfData, meta: SchedulePdfMeta, palette: PdfPalette): string;
}

export const PDF_TEMPLATES: readonly SchedulePdfTemplate[] = [
  {
    id: "classic",
    name: "کلاسیک",
    description: "رسمی و ساده",
    printerFriendly: false,
    palette: CLASSIC_PALETTE,
    render: renderClassicPage,
  },
  {
    id: "modern",
    name: "مدرن",
    description: "تازه و شیک",
    printerFriendly: false,
    palette: MODERN_PALETTE,
    render: renderModernPage,
  },
  {
    id: "minimal",
    name: "مینیمال",
    description: "مناسب پرینتر و فتوکپی",
    printerFriendly: true,
    palette: MINIMAL_PALETTE,
    render: renderMinimalPage,
  },
  {
    id: "kid",
    name: "کودکانه",
    description: "رنگی و شاد",
    printerFriendly: false,
    palette: KID_PALETTE,
    render: renderKidPage,
  },
];

export function getPdfTemplate(id: string): SchedulePdfTemplate | undefined {
  return PDF_TEMPLATES.find((template) => template.id === id);
}
