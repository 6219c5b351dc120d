import { Download, FileText, ImageIcon, Share2 } from "lucide-react";
import { useState } from "react";
import { Button } from "@/shell/controls/button";
import { cn } from "@/shell/controls/cn";
import { showRefusal } from "@/shell/controls/show-refusal";
import type { MonthReportFormat } from "./month-report-file";
import { MonthReportSection } from "./month-report-section";
import type { TeacherMonthReport } from "./teacher-month-report";
import type { useMonthReportAction } from "./use-month-report-action";

const FORMATS = [
  { value: "pdf", label: "PDF", icon: FileText },
  { value: "image", label: "تصویر", icon: ImageIcon },
] as const;

const MODES = [
  { mode: "save", label: "ذخیره در گوشی", icon: Download },
  { mode: "share", label: "اشتراک‌گذاری", icon: Share2 },
] as const;

interface TeacherMonthExportSectionProps {
  report: TeacherMonthReport;
  classroomName: string;
  fileAction: ReturnType<typeof useMonthReportAction>;
}

/** The month as a file for the principal, or to keep. */
export function TeacherMonthExportSection({
  report,
  classroomName,
  fileAction,
}: TeacherMonthExportSectionProps) {
  const [format, setFormat] = useState<MonthReportFormat>("pdf");
  const { running, message, deliver } = fileAction;

  return (
    <MonthReportSection
      title="خروجی گزارش"
      note="برای فرستادن به مدیر یا نگه‌داشتن؛ نام دانش‌آموزان در فایل نیست."
    >
      <fieldset aria-label="قالب خروجی" className="segments">
        {FORMATS.map(({ value, label, icon: Icon }) => (
          <button
            key={value}
            type="button"
            aria-pressed={value === format}
            onClick={() => setFormat(value)}
            className="press"
          >
            <span className="flex items-center gap-2">
              <Icon aria-hidden />
              {label}
            </span>
          </button>
        ))}
      </fieldset>
      <div className="flex flex-wrap gap-2">
        {MODES.map(({ mode, label, icon: Icon }) => (
          <Button
            key={mode}
            variant="quiet"
            busy={running === mode}
            disabled={running !== undefined && running !== mode}
            onClick={() => deliver(report, classroomName, format, mode)}
            className="flex-1 whitespace-nowrap"
          >
            <Icon aria-hidden />
            {label}
          </Button>
        ))}
      </div>
      <p
        role="status"
        className={cn(
          "wrap-anywhere text-sm empty:hidden",
          message.isError ? "text-destructive-foreground" : "text-success-foreground",
        )}
      >
        {message.text && <span ref={message.isError ? showRefusal : undefined}>{message.text}</span>}
      </p>
    </MonthReportSection>
  );
}
