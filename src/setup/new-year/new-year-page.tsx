import { CalendarCheck, CalendarPlus, School } from "lucide-react";
import { type RefObject, useLayoutEffect, useRef, useState } from "react";
import { Link, useLocation, useSearch } from "wouter";
import { linkTo } from "@/shell/addresses";
import { isArchivedClassroom } from "@/shell/classroom/active-classroom";
import { useActiveClassroom } from "@/shell/classroom/use-active-classroom";
import { usePendingWork } from "@/shell/classroom/use-pending-work";
import { Button } from "@/shell/controls/button";
import { cn } from "@/shell/controls/cn";
import { EmptyState } from "@/shell/controls/empty-state";
import { ErrorBanner } from "@/shell/controls/error-banner";
import { PageHeader } from "@/shell/controls/page-header";
import { useWrite } from "@/shell/use-write";
import type { Classroom } from "@/store/core/records";
import { currentAcademicYearStart, formatAcademicYear } from "@/store/rules/academic-years";
import { getTodayString } from "@/store/rules/dates";
import { toPersianDigits } from "@/store/rules/digits";
import { gradeOrdinalFa } from "@/store/rules/grades";
import { applyNewYear } from "./apply-new-year";
import { isSchoolManagedClassroom, newYearCardYear } from "./behind-year";
import { NewYearActions } from "./new-year-actions";
import { NewYearDetails } from "./new-year-details";
import { NewYearReview } from "./new-year-review";
import { NewYearError } from "./new-year-rules";
import { choicesOf, hasSuccessor, type NewYearEntry, useNewYearDrafts } from "./use-new-year-drafts";

/** The address tells that the new year has begun: all screens start anew when its classroom becomes active. */
export function NewYearPage() {
  const isDone = new URLSearchParams(useSearch()).get("done") === "1";
  return (
    <div className="page">
      <PageHeader title="شروع سال تحصیلی تازه" showBack />
      {isDone ? <NewYearDone /> : <NewYearWizard />}
    </div>
  );
}

type Step = 1 | 2 | 3;

function NewYearWizard() {
  const [, navigate] = useLocation();
  const [year] = useState(() => newYearCardYear(getTodayString()) ?? currentAcademicYearStart() + 1);
  const { entries, fromSchool, isLoading, error, isTouched } = useNewYearDrafts(year);
  const [step, setStep] = useState<Step>(1);
  const { isBusy, error: runError, run, clearError } = useWrite();
  /** Once stored, the old classrooms leave the list a moment before the page follows. */
  const [running, setRunning] = useState<NewYearEntry[]>();
  const steps = useRef<HTMLOListElement>(null);
  usePendingWork(isTouched, "new-year", "شروع سال تحصیلی تازه");

  if (error) return <ErrorBanner>{error}</ErrorBanner>;
  if (isLoading) return <div className="skeleton h-60" />;
  const schoolText = fromSchool.length > 0 ? schoolTextOf(fromSchool) : undefined;
  if (!running && !entries.length) {
    return schoolText ? (
      <EmptyState icon={School} title="سال تازه را مدرسه می‌زند" description={schoolText} />
    ) : (
      <EmptyState
        icon={CalendarPlus}
        title="کلاس جاری‌ای نیست"
        description="همه‌ی کلاس‌ها بایگانی‌اند؛ از «کلاس‌های من» کلاس تازه بساز."
      />
    );
  }

  const chosen = running ?? entries.filter(({ draft }) => draft.action !== "skip");
  const continued = chosen.filter(hasSuccessor);
  const target = formatAcademicYear(year);
  function goTo(next: Step) {
    clearError();
    setStep(next);
    steps.current?.focus({ preventScroll: true });
    window.scrollTo(0, 0);
  }
  async function start() {
    setRunning(chosen);
    await run(
      () =>
        applyNewYear(choicesOf(chosen), () =>
          navigate(linkTo("/new-year", { done: "1" }), { replace: true }),
        ),
      (failure) =>
        failure instanceof NewYearError
          ? failure.message
          : "شروع سال تازه ناموفق بود و هیچ چیزی عوض نشد — دوباره تلاش کن",
    );
    setRunning(undefined);
  }

  return (
    <>
      <Steps ref={steps} current={step} />
      {step === 1 && (
        <NewYearActions
          entries={entries}
          target={target}
          schoolText={schoolText}
          onNext={chosen.length ? () => goTo(continued.length ? 2 : 3) : undefined}
        />
      )}
      {step === 2 && (
        <NewYearDetails entries={continued} target={target} onNext={() => goTo(3)} onBack={() => goTo(1)} />
      )}
      {step === 3 && (
        <NewYearReview
          entries={chosen}
          target={target}
          isBusy={isBusy}
          error={runError}
          onStart={start}
          onBack={() => goTo(continued.length ? 2 : 1)}
        />
      )}
    </>
  );
}

function schoolTextOf(classrooms: readonly Classroom[]): string {
  const names = classrooms.map(({ name }) => `«${name}»`).join("، ");
  return `${names} از طرف مدرسه است؛ سال تازه‌اش را مدرسه می‌زند و کلاس سال تازه را برایت می‌فرستد. همان را در «تنظیمات ← مدرسه» بپذیر.`;
}

function Steps({ ref, current }: { ref: RefObject<HTMLOListElement | null>; current: Step }) {
  return (
    <ol ref={ref} tabIndex={-1} aria-label="گام‌های جادو" className="grid grid-cols-3 gap-2">
      {["کلاس‌ها", "جزئیات", "مرور"].map((title, index) => {
        const isCurrent = index + 1 === current;
        return (
          <li
            key={title}
            aria-current={isCurrent ? "step" : undefined}
            className={cn(
              "rounded-full px-2 py-1.5 text-center font-semibold text-sm",
              isCurrent ? "bg-highlight text-highlight-foreground" : "bg-muted text-muted-foreground",
            )}
          >
            {toPersianDigits(index + 1)}. {title}
          </li>
        );
      })}
    </ol>
  );
}

function NewYearDone() {
  const { classrooms } = useActiveClassroom();
  // She comes from the end of the review.
  useLayoutEffect(() => void scrollTo(0, 0), []);
  const own = classrooms.filter(
    (classroom) => !isArchivedClassroom(classroom) && !isSchoolManagedClassroom(classroom),
  );
  return (
    <>
      <EmptyState
        icon={CalendarCheck}
        tone="leaf"
        title="سال تازه شروع شد"
        description="کلاس‌های قبل زیر «سال‌های قبل» هستند و فقط‌خواندنی‌اند."
      />
      {own.length > 0 && (
        <section className="card p-4">
          <h2 className="font-semibold">کلاس‌های امسال:</h2>
          <ul className="mt-2 grid gap-1.5">
            {own.map(({ id, name, grade, academicYear }) => (
              <li key={id} className="wrap-anywhere">
                «{name}» — پایه‌ی {gradeOrdinalFa(grade)}، {academicYear}
              </li>
            ))}
          </ul>
        </section>
      )}
      <Button asChild size="lg">
        <Link href={linkTo("/home")}>برو به خانه</Link>
      </Button>
    </>
  );
}
