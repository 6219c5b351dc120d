import { type ComponentType, memo, useEffect } from "react";
import { fetchInTurn, pageIsIdle } from "@/platform/idle";
import { onOnlineChange } from "@/platform/network";
import type { UpcomingBirthday } from "@/roster/birthdays";
import { SchoolOfferCards } from "@/school/screens/school-offer-cards";
import { useActiveClassroom } from "@/shell/classroom/use-active-classroom";
import { ErrorBanner } from "@/shell/controls/error-banner";
import { useLaterView } from "@/shell/use-later-view";
import { useToday } from "@/shell/use-today";
import type { Classroom } from "@/store/core/records";
import { isSecondaryGrade } from "@/store/rules/grades";
import { BriefingPlace } from "./briefing-place";
import { BirthdaysStrip, OccasionsStrip, useClassOfDay } from "./day-strips";
import { HomeActions } from "./home-actions";
import { HomeHeader } from "./home-header";
import type { HomeDayData } from "./home-today-data";
import { useReminderCards } from "./reminders-ahead";
import { TeachingAhead } from "./teaching-ahead";
import { TodayBlock } from "./today-block";
import { TodayAttendance, TodayStatsCard } from "./today-stats-card";
import { useHomeToday } from "./use-home-today";

const loadUpdates = async () => {
  await pageIsIdle();
  return (await import("@/content/packages/content-update-banner")).ContentUpdateBanner;
};
const loadNote = async () => {
  await pageIsIdle();
  return (await import("./daily-note-card")).DailyNoteCard;
};

/** Only its script takes a turn: while a slow server is asked, synchronisation and backups go on. */
const fetchSyllabus = () =>
  fetchInTurn(() => import("@/content/packages/syllabus-status-store"))
    .then(({ syllabusStatusStore }) => syllabusStatusStore.prepare())
    .catch(() => undefined);

/** The day of the active classroom and the way to its daily records. */
export function HomePage() {
  const { classroom, isHydrated } = useActiveClassroom();
  if (classroom) return <HomeDay classroom={classroom} />;
  return isHydrated && <Failure>کلاس فعال یافت نشد</Failure>;
}

function HomeDay({ classroom }: { classroom: Classroom }) {
  const today = useToday();
  const { day, attendance, error } = useHomeToday(classroom, today);
  // They stand above the rest, so the page waits for them instead of jumping.
  const students = useClassOfDay(classroom.id, today);
  const ReminderCards = useReminderCards(today);

  // Exams and make-up lessons list the topics, and on a new phone she may go there first.
  const { grade } = classroom;
  useEffect(() => {
    if (isSecondaryGrade(grade)) return;
    void fetchSyllabus();
    return onOnlineChange((isOnline) => isOnline && void fetchSyllabus());
  }, [grade]);

  if (error) return <Failure>{error}</Failure>;
  if (!day || !attendance || !students) return <HomeSkeleton />;
  return (
    <TodayAttendance value={attendance}>
      <StandingDay
        classroom={classroom}
        today={today}
        data={day}
        {...students}
        ReminderCards={ReminderCards}
      />
    </TodayAttendance>
  );
}

interface StandingDayProps {
  classroom: Classroom;
  today: string;
  data: HomeDayData;
  hasStudents: boolean;
  birthdays: readonly UpcomingBirthday[];
  ReminderCards: ComponentType<{ classroomId: string; today: string }> | undefined;
}

/** A tap in the attendance sheet, which lies over the page, doesn't draw all of it anew. */
const StandingDay = memo(function StandingDay(props: StandingDayProps) {
  const { classroom, today, data, hasStudents, birthdays, ReminderCards } = props;
  const ContentUpdateBanner = useLaterView(loadUpdates, true);
  const DailyNoteCard = useLaterView(loadNote, true);
  return (
    <div className="page">
      <HomeHeader {...data} />
      <div className="page-columns lg:grid-rows-[auto_1fr]">
        <div className="empty:hidden lg:col-start-2">
          {!data.isWeekend && (
            <BriefingPlace
              key={`${classroom.id} ${today}`}
              classroom={classroom}
              data={data}
              hasStudents={hasStudents}
            />
          )}
          {ContentUpdateBanner && <ContentUpdateBanner />}
          <OccasionsStrip date={today} />
          <BirthdaysStrip reminders={birthdays} />
          {ReminderCards && <ReminderCards classroomId={classroom.id} today={today} />}
          <SchoolOfferCards />
        </div>
        <div className="lg:col-start-1 lg:row-span-2 lg:row-start-1">
          <TodayStatsCard {...data} />
          <TodayBlock data={data} />
          <HomeActions classroom={classroom} />
          <TeachingAhead classroom={classroom} />
        </div>
        <div className="lg:col-start-2">
          {DailyNoteCard ? (
            <DailyNoteCard key={classroom.id} classroomId={classroom.id} date={today} />
          ) : (
            <div className="skeleton h-56 rounded-lg" />
          )}
        </div>
      </div>
    </div>
  );
});

function Failure({ children }: { children: string }) {
  return (
    <div className="page pt-[calc(24px+env(safe-area-inset-top))]">
      <ErrorBanner className="justify-self-center">{children}</ErrorBanner>
    </div>
  );
}

/** In the shape of the page, so that nothing moves when it comes. */
function HomeSkeleton() {
  return (
    <div className="page pt-[calc(12px+env(safe-area-inset-top))]">
      <div className="skeleton h-9" />
      <div className="skeleton h-9 w-3/5" />
      <div className="skeleton mt-2 h-24 rounded-lg" />
      <div className="skeleton mt-2 h-17 rounded-lg" />
      <div className="skeleton mt-2 h-52 rounded-lg" />
      <div className="skeleton mt-2 h-52 rounded-lg" />
    </div>
  );
}
