import { useState } from "react";
import { useSearch } from "wouter";
import { ErrorBanner } from "@/shell/controls/error-banner";
import { MonthBar } from "@/shell/controls/month-bar";
import { PageHeader } from "@/shell/controls/page-header";
import { errorSentence } from "@/shell/error-sentence";
import { useLiveQuery } from "@/shell/use-live-query";
import { repositories } from "@/store/repositories/repositories";
import { getTodayString } from "@/store/rules/dates";
import { type JalaliMonthKey, monthOf } from "@/store/rules/jalali-months";
import { fullNameOf } from "@/store/rules/student-names";
import { AnalysisCard } from "./analysis-card";
import { StudentMonthCards } from "./student-month-cards";
import { monthlyReportService } from "./student-month-report";
import { useAnalysisDraft } from "./use-analysis-draft";

/** One student's month: what was recorded, and what the model makes of it for the teacher and the parents. */
export function StudentMonthPage() {
  const studentId = new URLSearchParams(useSearch()).get("id") ?? "";
  return <StudentMonths key={studentId} studentId={studentId} />;
}

const studentOf = async (studentId: string) => (studentId ? repositories.student.getById(studentId) : null);

function StudentMonths({ studentId }: { studentId: string }) {
  const { data: student } = useLiveQuery(studentOf, [studentId]);
  const [month, setMonth] = useState(() => monthOf(getTodayString()));
  const [wantsParentNote, setWantsParentNote] = useState(false);
  return (
    <div className="page">
      <PageHeader title={student ? `گزارش ماهانه — ${fullNameOf(student)}` : "گزارش ماهانه"} showBack />
      <MonthBar month={month} onTurn={setMonth} />
      {studentId && (
        <StudentMonth
          // Nothing of one month may show under another.
          key={month}
          studentId={studentId}
          classroomId={student?.classroomId}
          month={month}
          wantsParentNote={wantsParentNote}
          onParentNoteChange={setWantsParentNote}
        />
      )}
    </div>
  );
}

interface StudentMonthProps {
  studentId: string;
  /** Undefined until the student has been read. */
  classroomId: string | undefined;
  month: JalaliMonthKey;
  wantsParentNote: boolean;
  onParentNoteChange: (isWanted: boolean) => void;
}

const reportOf = (studentId: string, month: JalaliMonthKey) =>
  monthlyReportService.generateReport(studentId, month);

function StudentMonth({ studentId, classroomId, month, ...parentNote }: StudentMonthProps) {
  const { data: report, error } = useLiveQuery(reportOf, [studentId, month], {
    errorMessage: (failure) => errorSentence(failure, "خطا در تولید گزارش"),
  });
  const draftKey = classroomId ? { studentId, classroomId, monthKey: month } : undefined;
  const draft = useAnalysisDraft(draftKey);
  if (error) return <ErrorBanner>{error}</ErrorBanner>;
  if (!report) {
    return (
      <p role="status" className="skeleton grid h-64 place-items-center rounded-lg text-muted-foreground">
        در حال بارگذاری...
      </p>
    );
  }
  return (
    <div className="page-columns">
      <div>
        <StudentMonthCards report={report} />
      </div>
      <div>
        <AnalysisCard draftKey={draftKey} draft={draft} report={report} {...parentNote} />
      </div>
    </div>
  );
}
