import { CalendarHeart, CalendarX2 } from "lucide-react";
import { Link } from "wouter";
import { linkTo } from "@/shell/addresses";
import { buttonClass } from "@/shell/controls/button";
import { EmptyState } from "@/shell/controls/empty-state";
import { ErrorBanner } from "@/shell/controls/error-banner";
import { SectionHeading } from "@/shell/controls/section-heading";
import { subjectColorVar } from "@/shell/controls/subject-colors";
import { useLiveStore } from "@/shell/use-live-store";
import { getDayOfWeek, parseDateLocal } from "@/store/rules/dates";
import { toPersianDigits } from "@/store/rules/digits";
import { getCurrentWeekParity } from "@/store/rules/parity";
import { calendarService } from "@/store/rules/school-calendar";
import { filterScheduleByParity } from "@/timetable/model/combined-week";
import { ColorMark } from "@/timetable/week/color-mark";
import { schedulePageStore } from "@/timetable/week/schedule-page-data";

/** The active classroom's lessons of one day. */
export function TodayLessons({ today }: { today: string }) {
  const { data: schedule, isLoading, error } = useLiveStore(schedulePageStore);
  if (error) {
    return <ErrorBanner>{error}</ErrorBanner>;
  }
  if (isLoading || !schedule.data) return <div className="skeleton h-40" />;

  const date = parseDateLocal(today);
  const dayOfWeek = getDayOfWeek(date) + 1;
  const { weeklySchedule, rotationAnchor } = schedule.data;
  const week = filterScheduleByParity(weeklySchedule, getCurrentWeekParity(rotationAnchor, date) ?? "odd");
  const isDayOff = calendarService.isSchoolDayOff(date);
  const lessons = week.find((day) => !isDayOff && day.dayOfWeek === dayOfWeek)?.lessons ?? [];

  if (lessons.length === 0) {
    const isUnplanned = !isDayOff && weeklySchedule.every((day) => day.lessons.length === 0);
    return isUnplanned ? (
      <EmptyState
        icon={CalendarX2}
        tone="sun"
        title="برنامه‌ای برای امروز ثبت نشده"
        description="برنامه‌ی هفتگی را تنظیم کن تا درس‌های هر روز اینجا بیاید"
      >
        <Link href={linkTo("/schedule")} className={`${buttonClass({ variant: "quiet", size: "sm" })} mt-3`}>
          تنظیم برنامه هفتگی ←
        </Link>
      </EmptyState>
    ) : (
      <EmptyState
        icon={CalendarHeart}
        tone="blossom"
        title="امروز کلاس نداری"
        description="روز خوبی داشته باشی"
      />
    );
  }
  return (
    <section className="grid gap-2">
      <SectionHeading>امروز</SectionHeading>
      <ol className="card rows px-4 py-1">
        {lessons.map((lesson) => (
          <li key={lesson.scheduleId} className="flex min-h-12 items-center gap-3">
            <ColorMark color={subjectColorVar(lesson.subjectColor)} className="h-6" />
            <span className="flex-1 font-semibold">{lesson.subjectName}</span>
            <span className="text-muted-foreground text-sm">زنگ {toPersianDigits(lesson.lessonOrder)}</span>
          </li>
        ))}
      </ol>
    </section>
  );
}
