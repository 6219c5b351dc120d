/*
 * Offers the stored week as a PDF in a choice of templates, each shown as a rendered preview. The
 * outer component only hands the days on; the inner one renders the templates from one shared data
 * and meta object and remembers the chosen id. That id reaches the generator when `makePdf` is
 * called, so choosing a card produces no PDF by itself.
 */
import { useMemo, useState } from "react";
import { currentTime } from "@/platform/clock";
import { useActiveClassroom } from "@/shell/classroom/use-active-classroom";
import { formatShamsiDate } from "@/store/rules/dates";
import { hasRotatingLessons, type ScheduleDayView } from "@/timetable/model/combined-week";
import { generateSchedulePdf } from "@/timetable/pdf/schedule-pdf";
import { buildSchedulePdfData, parityLabelFor } from "@/timetable/pdf/schedule-pdf-data";
import { PDF_TEMPLATES } from "@/timetable/pdf/schedule-templates";
import { PdfExport, PdfSheet } from "./pdf-sheet";
import { PdfTemplateCard } from "./pdf-template-card";

interface SchedulePdfSheetProps {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  /** The five days as they are stored, not the combined week. */
  days: readonly ScheduleDayView[];
}

/** Makes a printable file of the active classroom's week. */
export function SchedulePdfSheet({ open, onOpenChange, days }: SchedulePdfSheetProps) {
  return (
    <PdfSheet open={open} onOpenChange={onOpenChange}>
      <ScheduleExport days={days} />
    </PdfSheet>
  );
}

function ScheduleExport({ days }: Pick<SchedulePdfSheetProps, "days">) {
  const { classroom } = useActiveClassroom();
  // Without an active classroom these fall back to an empty name and nulls, so the previews are
  // still built.
  const { name: className = "", grade = null, academicYear = null } = classroom ?? {};
  // Compared with the template ids to mark one card, so the initial value has to be an id in
  // `PDF_TEMPLATES`.
  const [chosenId, setChosenId] = useState("classic");

  // Depends on the classroom's fields, not on the object or `chosenId`: choosing another card
  // reuses the rendered HTML. The date label is read in the same pass and stays until one of these
  // values changes.
  const previews = useMemo(() => {
    const data = buildSchedulePdfData(days);
    const meta = {
      className,
      grade,
      academicYear,
      parityLabel: parityLabelFor(hasRotatingLessons(days)),
      dateLabel: formatShamsiDate(currentTime()),
    };
    return PDF_TEMPLATES.map((template) => ({
      ...template,
      html: template.render(data, meta, template.palette),
    }));
  }, [days, className, grade, academicYear]);

  // The generator gets the days and classroom fields again, not the preview HTML.
  return (
    <PdfExport
      title="خروجی PDF برنامه‌ی هفتگی"
      description="قالب را انتخاب کن؛ PDF آماده‌ی چاپ ساخته می‌شود."
      makePdf={() => generateSchedulePdf({ days, className, grade, academicYear }, chosenId)}
    >
      <div role="radiogroup" aria-label="قالب PDF" className="grid gap-2.5">
        {previews.map(({ id, name, description, printerFriendly, palette, html }) => (
          <PdfTemplateCard
            key={id}
            html={html}
            background={palette.pageBackground}
            name={name}
            description={description}
            isForPrinters={printerFriendly}
            isChosen={id === chosenId}
            onChoose={() => setChosenId(id)}
          />
        ))}
      </div>
    </PdfExport>
  );
}
