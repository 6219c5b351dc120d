import { useState } from "react";
import { useSearch } from "wouter";
import { NoStudentsState } from "@/roster/no-students-state";
import { ErrorBanner } from "@/shell/controls/error-banner";
import { labelClass } from "@/shell/controls/field";
import { PageHeader } from "@/shell/controls/page-header";
import { PersianDatePicker } from "@/shell/controls/persian-date-picker";
import { SaveBar } from "@/shell/controls/save-bar";
import { useToday } from "@/shell/use-today";
import { parseDateLocal } from "@/store/rules/dates";
import { AttendanceCounts } from "./attendance-counts";
import { AttendanceFooter } from "./attendance-footer";
import { AttendanceList } from "./attendance-list";
import { resolveSelectedDateParam } from "./selected-date";
import { StudentAbsenceSheet } from "./student-absence-sheet";
import { useTodayAttendance } from "./use-today-attendance";

const dayFormat = new Intl.DateTimeFormat("fa-IR", { weekday: "long", day: "numeric", month: "long" });

/** Takes the attendance of today, or takes or corrects that of an earlier day. */
export function AttendanceTodayPage() {
  const [absentee, setAbsentee] = useState<string>();
  const today = useToday(absentee !== undefined);
  const asked = new URLSearchParams(useSearch()).get("date");
  const [chosen, setChosen] = useState(() => resolveSelectedDateParam(asked));
  // Whoever opens today's page and leaves it open over night must not write into yesterday's sheet in the morning.
  const [isToday, setIsToday] = useState(chosen === today);
  const date = isToday ? today : chosen;
  const attendance = useTodayAttendance(date);
  const { states, summary, isLoading, error } = attendance;

  function choose(next: string) {
    setChosen(next);
    setIsToday(!next || next === today);
  }

  return (
    <div className="page">
      <PageHeader title="حضور و غیاب" showBack />
      <div className="grid gap-3 lg:grid-cols-[20rem_1fr] lg:items-end lg:gap-4">
        <section className="grid gap-1.5">
          <p className={labelClass}>{isToday ? "امروز" : "روز انتخابی"}</p>
          <PersianDatePicker value={date} max={today} onChange={choose} isClearable={!isToday} />
        </section>
        {isLoading && <div className="skeleton h-19 rounded-lg" />}
        {states.length > 0 && (
          <section className="card px-1 py-2.5">
            <h2 className="px-4 font-semibold text-muted-foreground text-sm">
              {dayFormat.format(parseDateLocal(date))}
            </h2>
            <AttendanceCounts summary={summary} />
          </section>
        )}
      </div>
      {isLoading ? (
        [1, 2, 3, 4, 5, 6].map((row) => <div key={row} className="skeleton h-14" />)
      ) : states.length > 0 ? (
        <Register attendance={attendance} onOpenAbsence={setAbsentee} />
      ) : error ? (
        <ErrorBanner>{error}</ErrorBanner>
      ) : (
        <NoStudentsState purpose="ثبت حضور و غیاب" />
      )}
      <StudentAbsenceSheet day={attendance} studentId={absentee} onClose={() => setAbsentee(undefined)} />
    </div>
  );
}

interface RegisterProps {
  attendance: ReturnType<typeof useTodayAttendance>;
  onOpenAbsence: (studentId: string) => void;
}

function Register({ attendance, onOpenAbsence }: RegisterProps) {
  const { error } = attendance;
  return (
    <>
      <div className="card py-1">
        {/* The clip takes away the hairline over the second column. */}
        <AttendanceList
          attendance={attendance}
          onOpenAbsence={onOpenAbsence}
          className="[clip-path:inset(1px_0_0)] lg:columns-2 lg:gap-8"
        />
      </div>
      <SaveBar className="grid gap-2">
        {error && <ErrorBanner>{error}</ErrorBanner>}
        <AttendanceFooter {...attendance} onSave={() => void attendance.saveSession()} />
      </SaveBar>
    </>
  );
}
