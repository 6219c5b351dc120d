import { BookX, CheckCheck, CircleCheck, TriangleAlert } from "lucide-react";
import { type ReactNode, useEffect } from "react";
import { syllabusStatusStore } from "@/content/packages/syllabus-status-store";
import { NO_CONTENT_FOR_GRADE_TITLE } from "@/lessons/free-teaching-state";
import { useActiveClassroom } from "@/shell/classroom/use-active-classroom";
import { Button } from "@/shell/controls/button";
import { EmptyState } from "@/shell/controls/empty-state";
import { ErrorBanner } from "@/shell/controls/error-banner";
import { ActionError } from "@/shell/controls/field";
import { Notice } from "@/shell/controls/notice";
import { PageHeader } from "@/shell/controls/page-header";
import { subjectColorVar } from "@/shell/controls/subject-colors";
import { useLiveQuery } from "@/shell/use-live-query";
import { useWrite } from "@/shell/use-write";
import type { Classroom, MergedSession } from "@/store/core/records";
import { repositories } from "@/store/repositories/repositories";
import { toPersianDigits } from "@/store/rules/digits";
import { isSecondaryGrade } from "@/store/rules/grades";
import { SyllabusStatusNotice } from "../lesson-today/syllabus-status-notice";
import { SuggestionPanel } from "./suggestion-panel";
import { type BehindSubject, useRemedialPlan } from "./use-remedial-plan";

/** The subjects that are behind the plan, and the way to catch up by teaching two topics in one lesson. */
export function RemedialPlanPage() {
  const { classroom } = useActiveClassroom();
  return (
    <div className="page">
      <PageHeader title="جبران عقب‌ماندگی" showBack />
      {!classroom ? (
        <Waiting />
      ) : isSecondaryGrade(classroom.grade) ? (
        <NoPlan />
      ) : (
        <BehindSubjects key={classroom.id} classroom={classroom} />
      )}
    </div>
  );
}

function Waiting() {
  return [1, 2, 3].map((block) => <div key={block} className="skeleton h-52 rounded-lg" />);
}

/** Without a plan no class can be behind it, nor on time. */
function NoPlan() {
  return (
    <EmptyState
      icon={BookX}
      tone="sun"
      title={NO_CONTENT_FOR_GRADE_TITLE}
      description="سرفصل متوسطه هنوز منتشر نشده؛ پس بودجه‌بندی خاموش است و عقب‌ماندگی سنجیده نمی‌شود."
    />
  );
}

function BehindSubjects({ classroom }: { classroom: Classroom }) {
  const { subjects, error, remainingCalls, generateSuggestions } = useRemedialPlan(classroom);
  if (error) return <ErrorBanner>{error}</ErrorBanner>;
  if (!subjects) return <Waiting />;
  if (!subjects.length) return <NothingBehind grade={classroom.grade} />;
  return (
    <div className="grid grid-cols-1 gap-3 lg:grid-cols-2 lg:items-start">
      {subjects.map((subject) => (
        <SubjectCard key={subject.subjectId} subject={subject}>
          <SuggestionPanel
            classroomId={classroom.id}
            subject={subject}
            remainingCalls={remainingCalls}
            onGenerate={(isForced) => void generateSuggestions(subject, isForced)}
          />
        </SubjectCard>
      ))}
    </div>
  );
}

const hasSyllabus = (grade: number) => repositories.lessonContent.hasSyllabus(grade);

/** On a new phone the plan may not have come yet. */
function NothingBehind({ grade }: { grade: number }) {
  const { data: hasPlan, error } = useLiveQuery(hasSyllabus, [grade], {
    errorMessage: "خطا در بارگذاری درس‌ها",
  });
  useEffect(() => void syllabusStatusStore.ensure(), []);
  if (error) return <ErrorBanner>{error}</ErrorBanner>;
  if (hasPlan === undefined) return <Waiting />;
  if (!hasPlan) return <SyllabusStatusNotice />;
  return (
    <EmptyState
      icon={CheckCheck}
      tone="mint"
      title="هیچ درسی عقب نیست"
      description="همه‌ی درس‌ها طبق یا جلوتر از بودجه‌بندی هستند"
    />
  );
}

function SubjectCard({ subject, children }: { subject: BehindSubject; children: ReactNode }) {
  const { merges, needsCompression, completedTopics, targetTopics } = subject;
  const backlog = toPersianDigits(subject.backlog);
  return (
    <section className="card grid grid-cols-1 gap-3 p-4">
      <header className="grid gap-1">
        <h2 className="flex items-center gap-2.5 font-bold text-lg">
          <span
            aria-hidden
            className="size-3 flex-none rounded-full"
            style={{ backgroundColor: subjectColorVar(subject.subjectColor) }}
          />
          {subject.subjectName}
        </h2>
        <p className="text-sm">
          {toPersianDigits(`${completedTopics} از ${targetTopics} مبحث — عقبی ${subject.backlog}`)}
        </p>
        <p className="text-muted-foreground text-sm">
          {toPersianDigits(
            `کلِ باقی‌مانده تا پایانِ سال: ${subject.pendingCount} مبحث — کلِ جلساتِ باقی‌مانده: ${Math.round(subject.remainingSessions)}`,
          )}
        </p>
      </header>
      {merges.length > 0 && (
        <div className="grid gap-1">
          <h3 className="font-semibold text-sm">ادغام‌های تأییدشده:</h3>
          <ul className="grid gap-1">
            {merges.map((merge) => (
              <ConfirmedMerge key={merge.id} merge={merge} />
            ))}
          </ul>
        </div>
      )}
      {needsCompression ? (
        <Notice tone="warning" icon={TriangleAlert}>
          {backlog} مبحث عقبی و زمانت تنگه — مباحث رو ادغام کن
        </Notice>
      ) : (
        <Notice tone="success" icon={CircleCheck}>
          {backlog} مبحث عقبی؛ جا داری ولی این {backlog} مبحث عقب‌مانده رو قبل از پایانِ ماه برسون
        </Notice>
      )}
      {children}
    </section>
  );
}

function ConfirmedMerge({ merge }: { merge: MergedSession }) {
  const { isBusy, error, run } = useWrite();
  const cancel = () =>
    run(
      () => repositories.mergedSession.deactivate(merge.id),
      () => "ذخیره نشد — دوباره تلاش کن",
    );
  return (
    <li className="grid gap-1">
      <div className="flex items-center gap-2">
        <span className="wrap-anywhere min-w-0 flex-1 text-sm">
          {toPersianDigits(merge.sourceItems.map((item) => item.lessonContentTitle).join(" + "))}
        </span>
        <Button
          variant="destructive"
          size="xs"
          title="لغو این ادغام"
          busy={isBusy}
          onClick={() => void cancel()}
        >
          لغو
        </Button>
      </div>
      {error && <ActionError>{error}</ActionError>}
    </li>
  );
}
