/*
 * Offers the teacher's week across classrooms as a PDF with one fixed layout. The outer component
 * passes the week into the sheet; the inner one renders it once for the preview card and hands the
 * same week to the generator on `makePdf`.
 */
import { useMemo } from "react";
import { currentTime } from "@/platform/clock";
import { TEACHER_WEEK_PALETTE } from "@/shell/print/palettes";
import { formatShamsiDate } from "@/store/rules/dates";
import type { TeacherWeek } from "@/timetable/model/teacher-week";
import {
  generateTeacherWeekPdf,
  renderTeacherWeek,
  TEACHER_WEEK_PDF_NAME,
} from "@/timetable/pdf/teacher-week-pdf";
import { PdfExport, PdfSheet } from "./pdf-sheet";
import { PdfTemplateCard } from "./pdf-template-card";

interface TeacherWeekPdfSheetProps {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  week: TeacherWeek;
}

/** Makes a printable file of the week across all classrooms. */
export function TeacherWeekPdfSheet({ open, onOpenChange, week }: TeacherWeekPdfSheetProps) {
  return (
    <PdfSheet open={open} onOpenChange={onOpenChange}>
      <TeacherWeekExport week={week} />
    </PdfSheet>
  );
}

function TeacherWeekExport({ week }: Pick<TeacherWeekPdfSheetProps, "week">) {
  // Rendered again only for a new `week` object, so a week changed in place would leave the old
  // preview. The date label is taken at that moment.
  const preview = useMemo(
    () => renderTeacherWeek(week, { dateLabel: formatShamsiDate(currentTime()) }),
    [week],
  );
  // With a single layout there is no chosen id to keep: the card is permanently marked as chosen
  // and gets no `onChoose`.
  return (
    <PdfExport
      title="خروجی PDF همه‌ی کلاس‌ها"
      description="یک جدول برای همه‌ی کلاس‌ها، با نام کلاس در هر خانه."
      makePdf={() => generateTeacherWeekPdf(week)}
    >
      <PdfTemplateCard
        html={preview}
        background={TEACHER_WEEK_PALETTE.pageBackground}
        name={TEACHER_WEEK_PDF_NAME}
        description="رنگ هر کلاس همان رنگ برنامه؛ جلسه‌ی یک‌هفته‌ای با «فرد» یا «زوج» همان کلاس"
        isChosen
      />
    </PdfExport>
  );
}
