import { create } from "zustand";
import { sharedAiErrorTexts } from "@/ai/request/ai-error-texts";
import type { AiCallResult, AiErrorCode } from "@/ai/request/call-ai";
import { studentContext } from "@/ai/request/student-context";
import type { AnalysisDraftKey } from "./analysis-draft-store";
import { monthlySummaryGenerator } from "./monthly-summary-generator";
import { buildMonthlySummaryInput } from "./monthly-summary-input";
import { monthlyReportService, type StudentMonthReport } from "./student-month-report";
import { analysisDraftStore } from "./use-analysis-draft";

const ERROR_TEXTS: Partial<Record<AiErrorCode, string>> = {
  ...sharedAiErrorTexts(),
  not_configured: "هوش مصنوعی هنوز فعال نشده. یک بار به اینترنت وصل شو.",
  offline: "اتصال اینترنت نداری",
  rate_limited: "به سقف AI رسیدید",
  api_error: "خطای سرور — دوباره تلاش کن",
  parse_error: "پاسخ AI کامل نبود — دوباره تلاش کن",
  no_data: "برای این ماه چیزی ثبت نشده که تحلیل شود",
  archived: "این کلاس بایگانی است؛ تحلیل تازه ساخته نمی‌شود، ولی متن‌های ذخیره‌شده را می‌بینی",
  read_only: "حساب در حالت فقط‌خواندنی است؛ تحلیل تازه ساخته نمی‌شود",
  service_unavailable: "سرویس هوش مصنوعی موقتاً در دسترس نیست. کمی بعد دوباره تلاش کن.",
};

type Run = "running" | { error: string };

const nameOf = ({ studentId, monthKey }: AnalysisDraftKey) => `${studentId} ${monthKey}`;

/** A request goes on when the teacher turns to another month or page, and its end belongs to the month that it was for. */
const useRuns = create<Readonly<Record<string, Run | undefined>>>(() => ({}));

export function useAnalysisRun(key: AnalysisDraftKey | undefined): Run | undefined {
  return useRuns((runs) => key && runs[nameOf(key)]);
}

function show(key: AnalysisDraftKey, run: Run | undefined): void {
  useRuns.setState({ [nameOf(key)]: run });
}

/** Once she has turned away from it. */
export function forgetAnalysisError(key: AnalysisDraftKey): void {
  if (useRuns.getState()[nameOf(key)] !== "running") show(key, undefined);
}

/** Has the analysis written and stored. "consent_required" is the caller's to deal with; other failures show by themselves. */
export async function writeAnalysis(
  key: AnalysisDraftKey,
  shown: StudentMonthReport,
  parentNote: boolean,
): Promise<"written" | "failed" | "consent_required"> {
  show(key, "running");
  const result = await askForAnalysis(key, shown, parentNote).catch(() => undefined);
  if (result?.ok) {
    analysisDraftStore.accept(key, result.data);
    show(key, undefined);
    return "written";
  }
  const isAboutConsent = result?.error === "consent_required";
  const error = (result && ERROR_TEXTS[result.error]) ?? "خطا در تولید تحلیل";
  show(key, isAboutConsent ? undefined : { error });
  return isAboutConsent ? "consent_required" : "failed";
}

async function askForAnalysis(
  { studentId, monthKey }: AnalysisDraftKey,
  shown: StudentMonthReport,
  parentNote: boolean,
): Promise<AiCallResult<string>> {
  const context = await studentContext(studentId);
  if (!context) return { ok: false, error: "no_data" };
  const report = await monthlyReportService
    .generateReport(studentId, monthKey, { analysis: true })
    .catch(() => shown);
  return monthlySummaryGenerator.generateSummary(buildMonthlySummaryInput(report, { parentNote }), context);
}
