import { ArrowDownUp, BookOpen, CircleCheck } from "lucide-react";
import { useState } from "react";
import { NoStudentsState } from "@/roster/no-students-state";
import { Button } from "@/shell/controls/button";
import { ErrorBanner } from "@/shell/controls/error-banner";
import { PageHeader } from "@/shell/controls/page-header";
import { TextField } from "@/shell/controls/text-field";
import { useLaterView } from "@/shell/use-later-view";
import { toPersianDigits } from "@/store/rules/digits";
import { SaveMarksBar } from "../save-marks-bar";
import { StudentQuestionRow } from "../student-question-row";
import { SubjectChips } from "../subject-chips";
import { useClassroomQuestionEntry } from "./use-classroom-question-entry";

const loadReference = () =>
  import("./reference-questions-sheet").then((module) => module.ReferenceQuestionsSheet);

/** Marks the few students whom the teacher has just asked. */
export function ClassroomQuestionPage() {
  const entry = useClassroomQuestionEntry();
  return (
    <div className="page">
      <PageHeader title="پرسش کلاسی" showBack />
      {entry.isLoading ? (
        [1, 2, 3, 4, 5].map((block) => <div key={block} className="skeleton h-24 rounded-lg" />)
      ) : entry.loadError ? (
        <ErrorBanner>{entry.loadError}</ErrorBanner>
      ) : (
        <Entry {...entry} />
      )}
    </div>
  );
}

function Entry({ subjects, subject, states, scale, ...entry }: ReturnType<typeof useClassroomQuestionEntry>) {
  const [isReferenceOpen, setReferenceOpen] = useState(false);
  const ReferenceQuestionsSheet = useLaterView(loadReference, isReferenceOpen);
  const isNumeric = scale === "numeric20";
  const isSuggested = entry.sortMode === "suggested";
  return (
    <>
      <section className="card grid gap-4 p-4">
        <SubjectChips subjects={subjects} chosenId={subject?.id} onChoose={entry.setSelectedSubjectId} />
        {subject && (
          <>
            <Button
              variant="quiet"
              size="sm"
              aria-haspopup="dialog"
              className="justify-self-start"
              onClick={() => setReferenceOpen(true)}
            >
              <BookOpen aria-hidden />
              مشاهده سوالات این درس
            </Button>
            <TextField
              label="موضوع پرسش — اختیاری"
              placeholder="مثلاً: جمع کسرها"
              maxLength={80}
              value={entry.topic}
              onChange={(event) => entry.setTopic(event.target.value)}
            />
          </>
        )}
      </section>
      <div className="flex flex-wrap items-center gap-x-3 gap-y-2 px-1">
        <p className="min-w-0 flex-1 basis-56 text-muted-foreground text-sm">
          {isNumeric
            ? "فقط دانش‌آموزانی که پرسیده شدند نمره می‌گیرند — بقیه بدون تغییر می‌مانند."
            : "فقط دانش‌آموزانی که پرسیده شدند سطح می‌گیرند — بقیه بدون تغییر می‌مانند."}
        </p>
        <Button
          variant="secondary"
          size="sm"
          onClick={() => entry.setSortMode(isSuggested ? "number" : "suggested")}
        >
          <ArrowDownUp aria-hidden />
          {isSuggested ? "ترتیب پیشنهادی" : "ترتیب شماره"}
        </Button>
      </div>
      {states.length === 0 ? (
        <NoStudentsState purpose="ثبت پرسش کلاسی" />
      ) : (
        <ul key={subject?.id} className="card rows">
          {states.map((state) => (
            <StudentQuestionRow
              key={state.student.id}
              state={state}
              scale={scale}
              onSelect={entry.setLevel}
              onScore={entry.setScore}
            />
          ))}
        </ul>
      )}
      {states.length > 0 && (
        <SaveMarksBar
          hintId="classroom-question-save-hint"
          hint={
            isNumeric
              ? "هیچ دانش‌آموزی نمره نگرفته — برای هر دانش‌آموزی که پرسیدی نمره بنویس"
              : "هیچ دانش‌آموزی انتخاب نشده — برای هر دانش‌آموزی که پرسیدی یک سطح بزن"
          }
          label="ذخیره ارزیابی"
          markedCount={entry.markedCount}
          canSave={subject !== undefined}
          isSaving={entry.isSaving}
          error={entry.saveError}
          onSave={() => void entry.save()}
        >
          {entry.savedCount !== undefined && (
            <p className="flex items-center justify-center gap-1.5 font-semibold text-sm text-success-foreground">
              <CircleCheck aria-hidden />
              ذخیره شد — {toPersianDigits(entry.savedCount)} دانش‌آموز ثبت شدند
            </p>
          )}
        </SaveMarksBar>
      )}
      {ReferenceQuestionsSheet && (
        <ReferenceQuestionsSheet
          open={isReferenceOpen}
          onClose={() => setReferenceOpen(false)}
          grade={subject?.grade}
          subjectId={subject?.id}
          subjectName={subject?.name ?? ""}
        />
      )}
    </>
  );
}
