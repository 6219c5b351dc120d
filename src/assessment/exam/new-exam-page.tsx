import { CircleCheck, TriangleAlert } from "lucide-react";
import { useLayoutEffect, useRef } from "react";
import { useLocation, useSearch } from "wouter";
import { NoStudentsState } from "@/roster/no-students-state";
import { backOrReplace } from "@/shell/controls/back-button";
import { Button } from "@/shell/controls/button";
import { EmptyState } from "@/shell/controls/empty-state";
import { ErrorBanner } from "@/shell/controls/error-banner";
import { Notice } from "@/shell/controls/notice";
import { PageHeader } from "@/shell/controls/page-header";
import { RadioChipGroup } from "@/shell/controls/radio-chip-group";
import { SaveMarksBar } from "../save-marks-bar";
import { StudentQuestionRow } from "../student-question-row";
import { ExamScopeCard } from "./exam-scope-card";
import { ExamTableNotice } from "./exam-table-notice";
import { ExpectationEntryList } from "./expectation-entry-list";
import { type AssessmentMode, useExamEntry } from "./use-exam-entry";

const MODES: readonly { value: AssessmentMode; label: string }[] = [
  { value: "simple", label: "سطح کلی" },
  { value: "expectations", label: "جدول انتظارات" },
];

type ExamEntry = ReturnType<typeof useExamEntry>;

/** Marks a whole class after a test or an activity. */
export function NewExamPage() {
  const asked = new URLSearchParams(useSearch());
  const chapter = asked.get("chapter") ?? "";
  const entry = useExamEntry({
    prefilledSubjectId: asked.get("subjectId") ?? undefined,
    prefilledChapter: /^\d+$/.test(chapter) ? Number(chapter) : undefined,
  });
  const { savedExamId } = entry;
  const message = useRef<HTMLDivElement>(null);
  const shownExamId = useRef(savedExamId);
  useLayoutEffect(() => {
    if (savedExamId !== shownExamId.current) {
      // The pressed button has gone, and the next Tab would begin at the top of the page.
      message.current?.focus({ preventScroll: true });
      scrollTo(0, 0);
    }
    shownExamId.current = savedExamId;
  }, [savedExamId]);
  return (
    <div className="page">
      <PageHeader title="ثبت ارزشیابی" showBack />
      {/* Stands there before its message: many screen readers speak only what changes in it. */}
      <div ref={message} role="status" tabIndex={-1} className="rounded-lg empty:absolute">
        {savedExamId && <Saved onNext={entry.newExam} />}
      </div>
      {entry.isLoading
        ? [1, 2, 3, 4, 5].map((block) => <div key={block} className="skeleton h-24 rounded-lg" />)
        : !savedExamId && <ExamForm entry={entry} />}
    </div>
  );
}

function Saved({ onNext }: { onNext: () => void }) {
  const [, navigate] = useLocation();
  return (
    <EmptyState icon={CircleCheck} tone="mint" title="ارزشیابی با موفقیت ذخیره شد">
      <Button className="mt-3" onClick={onNext}>
        ثبت ارزشیابی جدید
      </Button>
      <Button variant="ghost" onClick={() => backOrReplace(navigate, "/home")}>
        بازگشت به صفحه قبل
      </Button>
    </EmptyState>
  );
}

function ExamForm({ entry }: { entry: ExamEntry }) {
  const { table, scale, assessmentMode, isTableMode } = entry;
  return (
    <>
      <ExamScopeCard entry={entry} />
      {/* It stays while another subject's table is being read, or the students would jump up and down. */}
      {entry.subject && !entry.lessonsError && scale !== "numeric20" && (
        <section className="card grid gap-3 p-4">
          <RadioChipGroup value={assessmentMode} onChange={entry.setAssessmentMode} options={MODES} />
          {table?.capped && (
            <Notice tone="warning" icon={TriangleAlert}>
              این ارزشیابی انتظارهای بیشتری هم دارد — ۶ هدف اول جدول آمده.
            </Notice>
          )}
          {assessmentMode === "expectations" && (
            <p className="text-muted-foreground text-sm">
              سطح کلی به‌صورت خودکار از جدول محاسبه و ذخیره می‌شود.
            </p>
          )}
        </section>
      )}
      <p className="px-1 text-muted-foreground text-sm">
        {scale === "numeric20"
          ? "برای هر دانش‌آموز نمره‌ی ۰ تا ۲۰ بنویس یا یکی از نمره‌های آماده را بزن."
          : isTableMode
            ? "برای هر دانش‌آموز، انتظارها را به ترتیب با همان ۴ سطح ثبت کن."
            : "برای هر دانش‌آموز یکی از ۴ سطح ارزشیابی را انتخاب کن."}
      </p>
      <Students entry={entry} />
      {entry.students.length > 0 && (
        <SaveMarksBar
          hintId="exam-new-save-hint"
          hint={isTableMode ? "حداقل جدول یک دانش‌آموز را کامل کن" : "حداقل یک دانش‌آموز را ارزیابی کن"}
          label="ذخیره نتایج"
          markedCount={entry.markedCount}
          canSave={entry.canSave}
          isSaving={entry.isSaving}
          error={entry.saveError}
          onSave={() => void entry.save()}
        />
      )}
    </>
  );
}

function Students({ entry }: { entry: ExamEntry }) {
  const { states, table, isTableMode, assessmentMode } = entry;
  if (entry.loadError) return <ErrorBanner>{entry.loadError}</ErrorBanner>;
  if (states.length === 0) return <NoStudentsState purpose="ثبت ارزشیابی" />;
  if (isTableMode && table) {
    return (
      <ExpectationEntryList
        expectations={table.expectations}
        students={entry.students}
        ratings={entry.ratings}
        completedStudentIds={entry.completedStudentIds}
        onLevel={entry.setExpectationLevel}
      />
    );
  }
  if (assessmentMode === "expectations" && table && table.status !== "ready") {
    return <ExamTableNotice status={table.status} isActivitySubject={entry.activityKind !== undefined} />;
  }
  return (
    <ul className="card rows">
      {states.map((state) => (
        <StudentQuestionRow
          key={state.student.id}
          state={state}
          scale={entry.scale}
          onSelect={entry.setLevel}
          onScore={entry.setScore}
        />
      ))}
    </ul>
  );
}
