import { Calendar, FileDown, Pencil } from "lucide-react";
import { useMemo, useState } from "react";
import { Link } from "wouter";
import { linkTo } from "@/shell/addresses";
import { Button, buttonClass } from "@/shell/controls/button";
import { EmptyState, emptyStateActionClass } from "@/shell/controls/empty-state";
import { ErrorBanner } from "@/shell/controls/error-banner";
import { SectionHeading } from "@/shell/controls/section-heading";
import { useLaterView } from "@/shell/use-later-view";
import { useLiveStore } from "@/shell/use-live-store";
import { useToday } from "@/shell/use-today";
import { getDayOfWeek, parseDateLocal } from "@/store/rules/dates";
import { getCurrentWeekParity } from "@/store/rules/parity";
import {
  buildCombinedWeekSchedule,
  CURRENT_WEEK_LABEL,
  combinedWeekHasParityDiffs,
  hasRotatingLessons,
  type ScheduleDayView,
} from "@/timetable/model/combined-week";
import { ScheduleCalendarSection } from "./schedule-calendar-section";
import { ScheduleDayCard } from "./schedule-day-card";
import { schedulePageStore } from "./schedule-page-data";
import { TeachingStatusList } from "./teaching-status-list";

const NO_DAYS: ScheduleDayView[] = [];

/** The active classroom's week, its odd and even weeks in one. */
export function ClassScheduleView() {
  const { data: page, isLoading, error } = useLiveStore(schedulePageStore);
  if (isLoading) return <WeekPlaceholder />;
  if (error) {
    return <ErrorBanner>{error}</ErrorBanner>;
  }
  const { weeklySchedule: days = NO_DAYS, teachingStatus = [], rotationAnchor } = page.data ?? {};
  const hasLessons = days.some((day) => day.lessons.length > 0);
  return (
    <div className="page-columns xl:grid-cols-[minmax(0,2fr)_minmax(0,1fr)]">
      <section className="grid gap-2">
        <WeekHeader days={days} hasLessons={hasLessons} />
        {hasLessons ? <Week days={days} anchor={rotationAnchor} /> : <NoTimetable />}
      </section>
      <ScheduleCalendarSection />
      {hasLessons && <TeachingStatusList items={teachingStatus} />}
    </div>
  );
}

function WeekHeader({ days, hasLessons }: { days: ScheduleDayView[]; hasLessons: boolean }) {
  const [isExporting, setExporting] = useState(false);
  const PdfSheet = useLaterView(
    () => import("@/timetable/export/schedule-pdf-sheet").then((module) => module.SchedulePdfSheet),
    isExporting,
  );
  return (
    <>
      <SectionHeading
        end={
          <div className="flex gap-2">
            {hasLessons && (
              <Button variant="quiet" size="sm" onClick={() => setExporting(true)}>
                <FileDown size={16} />
                دانلود
              </Button>
            )}
            <Link href={linkTo("/schedule/edit")} className={buttonClass({ variant: "quiet", size: "sm" })}>
              <Pencil size={16} />
              ویرایش
            </Link>
          </div>
        }
      >
        برنامه هفتگی
      </SectionHeading>
      {PdfSheet && <PdfSheet open={isExporting} onOpenChange={setExporting} days={days} />}
    </>
  );
}

function Week({ days, anchor }: { days: ScheduleDayView[]; anchor: string | undefined }) {
  const today = parseDateLocal(useToday());
  const currentWeek = getCurrentWeekParity(anchor, today);
  const shownWeek = hasRotatingLessons(days) ? (currentWeek ?? "odd") : undefined;
  const week = useMemo(() => buildCombinedWeekSchedule(days, shownWeek), [days, shownWeek]);
  return (
    <>
      {combinedWeekHasParityDiffs(week) && (
        <p className="flex flex-wrap items-center justify-between gap-x-2 gap-y-1 px-1 text-muted-foreground text-xs">
          نام کم‌رنگ = درس هفته‌ی دیگر
          {currentWeek && (
            <span className="badge badge-now">این هفته: {CURRENT_WEEK_LABEL[currentWeek]}</span>
          )}
        </p>
      )}
      <div className="grid grid-cols-2 gap-2">
        {week.map((day) => (
          <ScheduleDayCard
            key={day.dayOfWeek}
            day={day}
            isToday={day.dayOfWeek === getDayOfWeek(today) + 1}
          />
        ))}
      </div>
    </>
  );
}

function NoTimetable() {
  return (
    <div className="card">
      <EmptyState icon={Calendar} tone="lagoon" title="برنامه‌ای تنظیم نشده">
        <Link href={linkTo("/schedule/edit")} className={emptyStateActionClass}>
          تنظیم برنامه هفتگی
        </Link>
      </EmptyState>
    </div>
  );
}

function WeekPlaceholder() {
  return (
    <div className="grid grid-cols-2 gap-2 pt-12">
      {[1, 2, 3, 4, 5].map((day) => (
        <div key={day} className="skeleton h-49 rounded-lg last:col-span-2 last:h-27" />
      ))}
    </div>
  );
}
