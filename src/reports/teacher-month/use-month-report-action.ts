import { useState } from "react";
import type { OutputMode } from "@/shell/output/deliver-output-file";
import { saveResultMessage, shareResultMessage } from "@/shell/output/output-messages";
import { deliverMonthReport, type MonthReportFormat, monthReportFileName } from "./month-report-file";
import { readMonthSummaryCache } from "./month-summary-cache";
import type { TeacherMonthReport } from "./teacher-month-report";

const NO_MESSAGE = { text: "", isError: false };

/** Makes one file at a time. The page holds it, for she may turn to another month or class meanwhile. */
export function useMonthReportAction() {
  const [running, setRunning] = useState<OutputMode>();
  const [message, setMessage] = useState(NO_MESSAGE);

  async function deliver(
    report: TeacherMonthReport,
    classroomName: string,
    format: MonthReportFormat,
    mode: OutputMode,
  ) {
    setRunning(mode);
    setMessage(NO_MESSAGE);
    const summary = readMonthSummaryCache(report.classroomId, report.month)?.result ?? null;
    const { result, location } = await deliverMonthReport(report, classroomName, summary, format, mode);
    const told = mode === "save" ? saveResultMessage(result, location) : shareResultMessage(result);
    const text = result === "downloaded" ? `فایل «${monthReportFileName(report, format)}» دانلود شد.` : told;
    setMessage({ text, isError: result === "error" });
    setRunning(undefined);
  }

  return { running, message, deliver, clearMessage: () => setMessage(NO_MESSAGE) };
}
