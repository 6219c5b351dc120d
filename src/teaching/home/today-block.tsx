import { BookOpen, CalendarHeart, CalendarX2, Sparkles } from "lucide-react";
import type { ReactNode } from "react";
import { Link } from "wouter";
import { summaryDayLabel } from "@/assessment/homework-due-dates";
import { linkTo } from "@/shell/addresses";
import { Button } from "@/shell/controls/button";
import { EmptyState, emptyStateActionClass } from "@/shell/controls/empty-state";
import { LeadButton } from "@/shell/controls/lead-button";
import { SectionHeading } from "@/shell/controls/section-heading";
import { useLaterView } from "@/shell/use-later-view";
import { calendarService } from "@/store/rules/school-calendar";
import type { HomeDayData } from "./home-today-data";

const loadNextSchoolDay = () => import("./next-school-day").then((module) => module.NextSchoolDay);

/** The way to today's lessons or, once they are done, to those of the next school day. */
export function TodayBlock({ data }: { data: HomeDayData }) {
  const { date, isWeekend, dayEnded, lessons, hasWeeklySchedule } = data;
  const hasLessons = lessons.length > 0;
  const isDone = isWeekend || dayEnded || (hasLessons && lessons.every((lesson) => lesson.lessonRecord));
  const NextSchoolDay = useLaterView(loadNextSchoolDay, isDone);

  if (!isWeekend && !hasLessons && !hasWeeklySchedule) {
    return (
      <>
        <NoTimetable />
        <FurtherLinks />
      </>
    );
  }

  const lead = <LessonsLink>تدریس و درس‌های امروز</LessonsLink>;
  const nextLead = (
    <LessonsLink>مشاهده برنامه‌ی {summaryDayLabel(calendarService.getNextSchoolDay(date), date)}</LessonsLink>
  );
  // In the height of what comes, with the way to the lessons already in its place and in the same words.
  const waiting = (
    <>
      <div className="skeleton h-[calc(18px+48.8px*var(--font-scale))] rounded-lg" />
      {nextLead}
    </>
  );
  return (
    <section className="grid gap-3">
      {!hasLessons && (
        <EmptyState
          icon={CalendarHeart}
          tone="blossom"
          title="امروز کلاس نداری"
          description="روز خوبی داشته باشی"
        />
      )}
      <SectionHeading>{hasLessons ? "امروز" : "مرور و برنامه‌ریزی"}</SectionHeading>
      {!isDone && lead}
      {isDone && !NextSchoolDay && waiting}
      {isDone && NextSchoolDay && (
        <NextSchoolDay today={date} lead={nextLead} waiting={waiting} otherwise={lead} />
      )}
      <FurtherLinks hasHomework />
    </section>
  );
}

function LessonsLink({ children }: { children: ReactNode }) {
  return (
    <LeadButton icon={BookOpen} href={linkTo("/lesson-today")}>
      {children}
    </LeadButton>
  );
}

function FurtherLinks({ hasHomework = false }: { hasHomework?: boolean }) {
  return (
    <div className="flex gap-2 *:flex-auto *:px-3">
      {hasHomework && (
        <Button asChild variant="quiet">
          <Link href={linkTo("/reports/homework")}>مدیریت و ارسال تکالیف</Link>
        </Button>
      )}
      <Button asChild variant="quiet">
        <Link href={linkTo("/ai-hub")}>
          <Sparkles aria-hidden className="size-4" />
          دستیار هوشمند
        </Link>
      </Button>
    </div>
  );
}

function NoTimetable() {
  return (
    <EmptyState
      icon={CalendarX2}
      tone="sun"
      title="برنامه‌ای برای امروز ثبت نشده"
      description="برنامه‌ی هفتگی را تنظیم کن تا درس‌های هر روز اینجا بیاید"
    >
      <Link href={linkTo("/lesson-today")} className={emptyStateActionClass}>
        تدریس و درس‌های امروز
      </Link>
      <Button asChild variant="quiet" size="sm" className="mt-1">
        <Link href={linkTo("/schedule")}>تنظیم برنامه هفتگی ←</Link>
      </Button>
    </EmptyState>
  );
}
