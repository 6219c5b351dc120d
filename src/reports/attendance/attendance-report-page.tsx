import { ClipboardList } from "lucide-react";
import { useDeferredValue, useState } from "react";
import { Link } from "wouter";
import { type AttendanceSummary, attendanceService } from "@/roster/attendance-service";
import { linkTo } from "@/shell/addresses";
import { getActiveClassroomId } from "@/shell/classroom/active-classroom";
import { Button } from "@/shell/controls/button";
import { EmptyState, emptyStateActionClass } from "@/shell/controls/empty-state";
import { ErrorBanner } from "@/shell/controls/error-banner";
import { PageHeader } from "@/shell/controls/page-header";
import { useMediaQuery } from "@/shell/controls/use-media-query";
import { useLiveStore } from "@/shell/use-live-store";
import { createLiveQueryStore } from "@/store/core/live-query-store";
import { JALALI_MONTHS, toJalali } from "@/store/rules/dates";
import { toPersianDigits } from "@/store/rules/digits";
import { AttendanceDayRow } from "./attendance-day-row";
import { DeleteAttendanceDayDialog } from "./delete-attendance-day-dialog";

export interface AttendanceDay {
  date: string;
  summary: AttendanceSummary;
}

const attendanceHistoryStore = createLiveQueryStore<readonly AttendanceDay[]>({
  async fetch() {
    const id = await getActiveClassroomId();
    return id ? attendanceService.groupByDate(await attendanceService.getAttendanceHistory(id)) : [];
  },
  fallback: [],
  fingerprint: JSON.stringify,
  errorMessage: "خطا در بارگذاری تاریخچه",
});

/** Every day on which attendance was taken, the latest first. */
export function AttendanceReportPage() {
  const { data: days, isLoading, error } = useLiveStore(attendanceHistoryStore);
  const [month, setMonth] = useState<number>();
  const [deleted, setDeleted] = useState<string>();
  const shown = month === undefined ? days : days.filter((day) => monthOfDay(day) === month);
  const isReady = !isLoading && !error;

  return (
    <div className="page">
      <PageHeader
        title="تاریخچه حضور"
        showBack
        action={
          isReady && (
            <Button asChild variant="quiet" size="sm">
              <Link href={linkTo("/attendance/today")}>ثبت حضور</Link>
            </Button>
          )
        }
      />
      {error && <ErrorBanner>{error}</ErrorBanner>}
      {isLoading && [1, 2, 3, 4, 5].map((row) => <div key={row} className="skeleton h-18" />)}
      {isReady && days.length === 0 && (
        <EmptyState
          icon={ClipboardList}
          tone="ocean"
          title="هنوز حضور و غیابی ثبت نشده"
          description="اولین حضور و غیاب را ثبت کن تا تاریخچه‌ی کلاس اینجا جمع شود"
        >
          <Link href={linkTo("/attendance/today")} className={emptyStateActionClass}>
            ثبت حضور امروز
          </Link>
        </EmptyState>
      )}
      {isReady && days.length > 0 && (
        <>
          <MonthChips days={days} chosen={month} onChoose={setMonth} />
          <div className="flex min-h-8 items-center justify-between gap-2">
            <span className="badge">{toPersianDigits(shown.length)} جلسه</span>
            {month !== undefined && (
              <Button variant="text" onClick={() => setMonth(undefined)}>
                پاک کردن فیلتر
              </Button>
            )}
          </div>
          <DayList days={shown} onDelete={setDeleted} />
        </>
      )}
      <DeleteAttendanceDayDialog date={deleted} onClose={() => setDeleted(undefined)} />
    </div>
  );
}

const FIRST_SCREEN = 12;

interface DayListProps {
  days: readonly AttendanceDay[];
  onDelete: (date: string) => void;
}

/** A year has some 180 rows: on a phone those of the first screen don't wait for the others, which would move them in two columns. */
function DayList({ days, onDelete }: DayListProps) {
  const isWide = useMediaQuery("(min-width: 1024px)");
  const drawn = useDeferredValue(days, isWide ? days : days.slice(0, FIRST_SCREEN));
  if (drawn.length === 0) return null;
  return (
    <div className="card overflow-clip">
      <ol className="rows row-columns [--rule-start:76px]">
        {drawn.map((day) => (
          <AttendanceDayRow key={day.date} {...day} onDelete={() => onDelete(day.date)} />
        ))}
      </ol>
    </div>
  );
}

function monthOfDay({ date }: AttendanceDay): number {
  return toJalali(date).jm;
}

interface MonthChipsProps {
  days: readonly AttendanceDay[];
  chosen: number | undefined;
  onChoose: (month: number | undefined) => void;
}

/** The months that have days, in the order of a school year. A second tap on the chosen one lifts the filter. */
function MonthChips({ days, chosen, onChoose }: MonthChipsProps) {
  const placeInYear = (month: number) => (month + 5) % 12;
  const months = [...new Set(days.map(monthOfDay))].sort((a, b) => placeInYear(a) - placeInYear(b));
  if (months.length < 2) return null;
  return (
    <fieldset aria-label="ماه" className="col-span-full min-w-0">
      <div className="chip-row px-(--gutter) py-1">
        {[undefined, ...months].map((month) => (
          <button
            key={month ?? 0}
            type="button"
            aria-pressed={month === chosen}
            onClick={() => onChoose(month === chosen ? undefined : month)}
            className="chip press touch-area flex-none"
          >
            {month === undefined ? "همه ماه‌ها" : JALALI_MONTHS[month - 1]}
          </button>
        ))}
      </div>
    </fieldset>
  );
}
