import { useEffect, useState } from "react";
import { useSearch } from "wouter";
import { useActiveClassroom } from "@/shell/classroom/use-active-classroom";
import { ErrorBanner } from "@/shell/controls/error-banner";
import { MonthBar } from "@/shell/controls/month-bar";
import { PageHeader } from "@/shell/controls/page-header";
import { useChipStrip } from "@/shell/controls/snap-strip";
import { useToday } from "@/shell/use-today";
import type { Classroom } from "@/store/core/records";
import { toPersianDigits } from "@/store/rules/digits";
import { defaultReportMonth, type JalaliMonthKey, monthOf } from "@/store/rules/jalali-months";
import { TeacherMonthReportView } from "./teacher-month-report-view";
import { useMonthReportAction } from "./use-month-report-action";
import { useTeacherMonthReport } from "./use-teacher-month-report";

/** What the teacher's own month was in one of her classrooms. */
export function TeacherMonthReportPage() {
  const today = useToday();
  const asked = new URLSearchParams(useSearch()).get("month");
  const [month, setMonth] = useState(() => firstMonth(asked, today));
  const [chosenId, setChosenId] = useState<string>();
  const { classroom: active, classrooms, canSwitch, isHydrated } = useActiveClassroom();
  const classroom = classrooms.find(({ id }) => id === chosenId) ?? active;
  const fileAction = useMonthReportAction();

  function turnTo(next: JalaliMonthKey) {
    fileAction.clearMessage();
    setMonth(next);
  }

  function choose(classroomId: string) {
    fileAction.clearMessage();
    setChosenId(classroomId);
  }

  return (
    <div className="page">
      <PageHeader title="گزارش ماه من" showBack />
      <MonthBar month={month} last={monthOf(today)} onTurn={turnTo} />
      {canSwitch && <ClassroomChips classrooms={classrooms} shownId={classroom?.id} onChoose={choose} />}
      {classroom ? (
        <MonthOfClassroom
          key={`${classroom.id}|${month}`}
          classroom={classroom}
          month={month}
          fileAction={fileAction}
        />
      ) : isHydrated ? (
        <p className="py-8 text-center text-muted-foreground">هنوز کلاسی نساخته‌ای.</p>
      ) : (
        <Loading />
      )}
    </div>
  );
}

/** The address may name a month that has begun. */
function firstMonth(asked: string | null, today: string): JalaliMonthKey {
  const isMonth = asked !== null && /^\d{4}-(0[1-9]|1[0-2])$/.test(asked) && asked <= monthOf(today);
  return isMonth ? asked : defaultReportMonth(today);
}

interface ClassroomChipsProps {
  classrooms: readonly Classroom[];
  shownId: string | undefined;
  onChoose: (id: string) => void;
}

/** Which classroom this page shows; the active one stays as it is. */
function ClassroomChips({ classrooms, shownId, onChoose }: ClassroomChipsProps) {
  const { stripRef, centerChip } = useChipStrip();
  useEffect(() => {
    if (shownId) centerChip(shownId);
  }, [centerChip, shownId]);
  return (
    <div
      ref={stripRef}
      role="radiogroup"
      aria-label="کلاس"
      className="chip-row -mx-(--gutter) px-(--gutter) py-1 lg:-mx-1 lg:px-1"
    >
      {classrooms.map(({ id, name }) => (
        <label
          key={id}
          data-strip-chip={id}
          data-chosen={id === shownId}
          className="chip press touch-area flex-none"
        >
          <input
            type="radio"
            name="report-classroom"
            checked={id === shownId}
            onChange={() => onChoose(id)}
            className="cover-radio"
          />
          {toPersianDigits(name)}
        </label>
      ))}
    </div>
  );
}

interface MonthOfClassroomProps {
  classroom: Classroom;
  month: JalaliMonthKey;
  fileAction: ReturnType<typeof useMonthReportAction>;
}

function MonthOfClassroom({ classroom, month, fileAction }: MonthOfClassroomProps) {
  const { report, students, error } = useTeacherMonthReport(classroom.id, month);
  if (error) return <ErrorBanner>{error}</ErrorBanner>;
  if (!report || !students) return <Loading />;
  return (
    <TeacherMonthReportView
      report={report}
      students={students}
      classroomName={classroom.name}
      fileAction={fileAction}
    />
  );
}

function Loading() {
  return (
    <div role="status" className="grid gap-3">
      <span className="sr-only">در حال بارگذاری…</span>
      <div className="skeleton h-44" />
      <div className="skeleton h-80 rounded-lg" />
    </div>
  );
}
