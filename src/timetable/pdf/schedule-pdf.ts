import { currentTime } from "@/platform/clock";
import { TeacherError } from "@/store/core/teacher-error";
import { formatShamsiDate } from "@/store/rules/dates";
import { hasRotatingLessons, type ScheduleDayView } from "@/timetable/model/combined-week";
import { type PdfRenderOptions, type PdfResult, pdfFileName, renderHtmlToPdf } from "./html-pdf";
import { buildSchedulePdfData, parityLabelFor } from "./schedule-pdf-data";
import { getPdfTemplate } from "./schedule-templates";

export interface SchedulePdfInput {
  days: readonly ScheduleDayView[];
  className: string;
  grade: number | null;
  academicYear: string | null;
}

/** The week of one classroom as a file of one page. Its errors carry a sentence for the teacher. */
export async function generateSchedulePdf(
  { days, ...classroom }: SchedulePdfInput,
  templateId: string,
  options: PdfRenderOptions = {},
): Promise<PdfResult> {
  const template = getPdfTemplate(templateId);
  if (!template) throw new TeacherError("قالب انتخابی یافت نشد.");
  if (days.every((day) => day.lessons.length === 0)) {
    throw new TeacherError("برنامه‌ای برای گرفتن PDF نیست؛ اول برنامه‌ی هفتگی را تنظیم کن.");
  }
  const today = (options.today ?? currentTime)();
  const meta = {
    ...classroom,
    parityLabel: parityLabelFor(hasRotatingLessons(days)),
    dateLabel: formatShamsiDate(today),
  };
  const html = template.render(buildSchedulePdfData(days), meta, template.palette);
  return {
    blob: await renderHtmlToPdf(html, template.palette.pageBackground, options),
    fileName: pdfFileName(today, "dorvik-schedule"),
    templateName: template.name,
  };
}
