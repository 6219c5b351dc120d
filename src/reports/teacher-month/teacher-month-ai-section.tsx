import { RotateCw, Sparkles } from "lucide-react";
import { useState } from "react";
import { aiErrorMessage } from "@/ai/request/ai-error-texts";
import { Button, Spinner } from "@/shell/controls/button";
import { ActionError } from "@/shell/controls/field";
import { useWrite } from "@/shell/use-write";
import { TeacherError } from "@/store/core/teacher-error";
import { toPersianDigits } from "@/store/rules/digits";
import { dayTitle } from "@/store/rules/jalali-months";
import { MonthReportSection } from "./month-report-section";
import {
  readMonthSummaryCache,
  type StoredMonthSummary,
  writeMonthSummaryCache,
} from "./month-summary-cache";
import type { TeacherMonthReport } from "./teacher-month-report";

/** A few kind words on the month by the model. They stay until she asks for others. */
export function TeacherMonthAiSection({ report }: { report: TeacherMonthReport }) {
  const { classroomId, month, through, partial } = report;
  const [summary, setSummary] = useState(() => readMonthSummaryCache(classroomId, month));
  const { isBusy, error, run } = useWrite();

  function write() {
    return run(async () => {
      const [{ teacherMonthAiService }, { buildTeacherMonthAiInput }] = await Promise.all([
        import("./teacher-month-ai-service"),
        import("./month-prompt"),
      ]);
      const answer = await teacherMonthAiService.generate(buildTeacherMonthAiInput(report));
      if (!answer.ok) throw new TeacherError(aiErrorMessage(answer.error));
      const written = { result: answer.data, through };
      // Also when she has left the page meanwhile.
      writeMonthSummaryCache(classroomId, month, written);
      setSummary(written);
    }, aiErrorMessage("api_error"));
  }

  return (
    <MonthReportSection
      title={
        <>
          <Sparkles aria-hidden className="text-primary-ink" />
          جمع‌بندی هوشمند ماه
        </>
      }
      note="فقط آمار جمع‌شده‌ی کلاس به هوش مصنوعی می‌رود؛ نه نام دانش‌آموزان، نه نام تو، نه متن یادداشت‌ها."
    >
      {isBusy ? (
        <p role="status" className="flex min-h-14 items-center gap-2.5 text-muted-foreground">
          <Spinner />
          در حال نوشتن…
        </p>
      ) : (
        <>
          {summary && <Summary summary={summary} partial={partial} />}
          {summary ? (
            <Button variant="ghost" size="sm" onClick={write} className="justify-self-start">
              <RotateCw aria-hidden />
              نوشتن دوباره
            </Button>
          ) : (
            <Button size="lg" onClick={write}>
              <Sparkles aria-hidden />
              نوشتن جمع‌بندی با AI
            </Button>
          )}
        </>
      )}
      {error && <ActionError>{error}</ActionError>}
    </MonthReportSection>
  );
}

function Summary({ summary, partial }: { summary: StoredMonthSummary; partial: boolean }) {
  const { strengths, suggestions, closing } = summary.result;
  return (
    <>
      {strengths.length > 0 && (
        <Points heading="نقاط قوت" tone="text-success-foreground" points={strengths} />
      )}
      {suggestions.length > 0 && (
        <Points heading="برای ماه بعد" tone="text-primary-ink" points={suggestions} />
      )}
      {closing && (
        <p className="wrap-anywhere rounded-md bg-accent px-3.5 py-3 text-accent-foreground">
          {toPersianDigits(closing)}
        </p>
      )}
      {partial && (
        <p className="text-muted-foreground text-xs">نوشته‌شده با داده‌ی تا {dayTitle(summary.through)}</p>
      )}
    </>
  );
}

function Points({ heading, tone, points }: { heading: string; tone: string; points: readonly string[] }) {
  return (
    <div className="grid gap-1">
      <h3 className={`font-bold ${tone}`}>{heading}</h3>
      <ul className="wrap-anywhere grid list-disc gap-1 ps-5">
        {points.map((point) => (
          <li key={point}>{toPersianDigits(point)}</li>
        ))}
      </ul>
    </div>
  );
}
