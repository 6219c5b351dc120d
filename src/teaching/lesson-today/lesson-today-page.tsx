import { CalendarX2 } from "lucide-react";
import { useCallback, useEffect, useState } from "react";
import { Link, useSearch } from "wouter";
import { syllabusStatusStore } from "@/content/packages/syllabus-status-store";
import type { DayLesson } from "@/lessons/day-lesson";
import type { TeachingTodayData } from "@/lessons/lesson-today-service";
import { teachingService } from "@/lessons/teaching-service";
import { linkTo } from "@/shell/addresses";
import { useActiveClassroom } from "@/shell/classroom/use-active-classroom";
import { Button } from "@/shell/controls/button";
import { EmptyState, emptyStateActionClass } from "@/shell/controls/empty-state";
import { ErrorBanner } from "@/shell/controls/error-banner";
import { Notice } from "@/shell/controls/notice";
import { PageHeader } from "@/shell/controls/page-header";
import { useLaterView } from "@/shell/use-later-view";
import { useWrite } from "@/shell/use-write";
import type { Classroom } from "@/store/core/records";
import { LessonStrip } from "./lesson-strip";
import { type LessonWrite, RecordableLesson } from "./recordable-lesson";
import type { TeachingReviewSession } from "./teaching-review";
import { TeachingReviewStrip } from "./teaching-review-strip";
import { type ClosedDay, useEndOfDay } from "./use-end-of-day";
import { useTeachingDay } from "./use-teaching-day";

const loadEndOfDay = () => import("./end-of-day-sheet").then((module) => module.EndOfDaySheet);

const loadHomework = () =>
  import("@/assessment/homework/homework-suggestion-sheet").then((module) => module.HomeworkSuggestionSheet);

type LessonWrites = Readonly<Record<string, LessonWrite | undefined>>;

const runningOf = (writes: LessonWrites): LessonWrites =>
  Object.fromEntries(Object.entries(writes).filter(([, write]) => write?.isBusy));

interface HomeworkOffers {
  isOpen: boolean;
  lessons: readonly DayLesson[];
}

/** The lessons of the day, one at a time, each with the button that records it. */
export function LessonTodayPage() {
  const { classroom } = useActiveClassroom();
  useEffect(() => void syllabusStatusStore.ensure(), []);
  return classroom && <TeachingDay classroom={classroom} />;
}

function TeachingDay({ classroom }: { classroom: Classroom }) {
  const endOfDay = useEndOfDay();
  const { day, error: loadError, records } = useTeachingDay(classroom, endOfDay.isOpen);
  const undo = useWrite();
  const [lessonWrites, setLessonWrites] = useState<LessonWrites>({});
  const { clearError } = undo;
  const tellWrite = useCallback(
    (subjectId: string, write?: LessonWrite) => {
      // Once something is being stored, the errors of others are old.
      if (write?.isBusy) clearError();
      setLessonWrites((writes) => ({ ...(write?.isBusy ? runningOf(writes) : writes), [subjectId]: write }));
    },
    [clearError],
  );
  const EndOfDaySheet = useLaterView(loadEndOfDay, endOfDay.isOpen);
  const [hasBatchHint, setBatchHint] = useState(false);
  /** Lessons that were just recorded: each gets its question about homework, one after the other. */
  const [homework, setHomework] = useState<HomeworkOffers>({ isOpen: false, lessons: [] });
  const [taught] = homework.lessons;
  const HomeworkSheet = useLaterView(loadHomework, homework.isOpen);
  const askedSubjectId = new URLSearchParams(useSearch()).get("subjectId");

  const recordedIds = new Set(records.data?.map((entry) => entry.subjectId));
  const writes = [undo, ...Object.values(lessonWrites)];
  const error = writes.find((write) => write?.error)?.error ?? endOfDay.error;
  const isTaught = !!day?.lessons.every((lesson) => recordedIds.has(lesson.subjectId));
  const isReady = day !== undefined && (records.data !== undefined || records.error !== null);

  function offerHomework(lesson: DayLesson, isRepeat: boolean) {
    setBatchHint(isRepeat);
    setHomework(({ isOpen, lessons }) => ({
      isOpen: true,
      lessons: isOpen ? [...lessons, lesson] : [lesson],
    }));
  }

  /** The last lesson stays while its sheet slides away. */
  function closeHomework() {
    setHomework(({ lessons }) =>
      lessons.length > 1 ? { isOpen: true, lessons: lessons.slice(1) } : { isOpen: false, lessons },
    );
  }

  function takeBack({ recordId, ownHomeworkIds }: TeachingReviewSession): Promise<boolean> {
    setLessonWrites(runningOf);
    return undo.run(
      () => teachingService.deleteRecordById(recordId, ownHomeworkIds),
      () => "خطا در لغو ثبت تدریس",
    );
  }

  return (
    <div className="page">
      <PageHeader showBack title={day?.isPreview ? "مرور و برنامه‌ریزی" : "امروز تدریس می‌کنی"} />
      {records.error ? (
        <ErrorBanner>{records.error}</ErrorBanner>
      ) : (
        // It comes together with the lessons, which it would push down.
        (isReady || loadError) && (
          <TeachingReviewStrip
            entries={records.data ?? []}
            isUndoing={writes.some((write) => write?.isBusy)}
            onUndo={takeBack}
          />
        )
      )}
      {hasBatchHint && (
        <Notice tone="info" role="status">
          برای ثبت چندتایی درس‌ها می‌توانی از «مدیریت تدریس‌ها» در خانه استفاده کنی
        </Notice>
      )}
      {error && <ErrorBanner>{error}</ErrorBanner>}
      {loadError && <ErrorBanner>{loadError}</ErrorBanner>}
      {!loadError && !isReady && <Skeleton />}
      {isReady && (
        <>
          <DayLine day={day} isTaught={isTaught} onEndDay={() => endOfDay.open(day, recordedIds)} />
          {/* It stands there before its messages: many screen readers speak only those that come into it. */}
          <div role="status" className="grid gap-3 empty:absolute">
            {isTaught && !day.isPreview && day.lessons.length > 0 && (
              <Notice tone="success">همه‌ی تدریس‌های امروز ثبت شد ✓</Notice>
            )}
            {endOfDay.closed?.toldOn === day.date && <ClosedNotice {...endOfDay.closed} />}
          </div>
          {day.lessons.length > 0 ? (
            <LessonStrip
              lessons={day.lessons}
              recordedIds={recordedIds}
              askedSubjectId={askedSubjectId}
              renderCard={(lesson) => (
                <RecordableLesson
                  classroomId={classroom.id}
                  date={day.date}
                  lesson={lesson}
                  progressAlertsEnabled={day.progressAlertsEnabled}
                  recordedToday={recordedIds.has(lesson.subjectId)}
                  onTaught={offerHomework}
                  onWrite={tellWrite}
                />
              )}
            />
          ) : (
            <NoLessons isPreview={day.isPreview} />
          )}
        </>
      )}
      {HomeworkSheet && taught && (
        <HomeworkSheet
          key={taught.content?.id}
          {...taught}
          open={homework.isOpen}
          onSkip={closeHomework}
          onCreated={closeHomework}
        />
      )}
      {EndOfDaySheet && day && (
        <EndOfDaySheet
          {...endOfDay}
          open={endOfDay.isOpen}
          onClose={endOfDay.close}
          onConfirm={(subjectIds) => void endOfDay.confirm(day, subjectIds)}
        />
      )}
    </div>
  );
}

interface DayLineProps {
  day: TeachingTodayData;
  /** Whether all its lessons are recorded. */
  isTaught: boolean;
  onEndDay: () => void;
}

/** Which day this is, and how to end it. */
function DayLine({ day, isTaught, onEndDay }: DayLineProps) {
  if (day.isPreview) return <p className="font-semibold">برنامه: {day.previewDisplayDate}</p>;
  return (
    <div className="flex min-h-11 flex-wrap items-center justify-between gap-2">
      <p className="font-semibold">{day.displayDate}</p>
      {!isTaught && (
        <Button variant="outline" size="sm" onClick={onEndDay}>
          اتمام امروز
        </Button>
      )}
    </div>
  );
}

function ClosedNotice({ recordedCount, hasRecords }: ClosedDay) {
  if (recordedCount === 0) {
    return <Notice tone="success">{hasRecords ? "روز بسته شد" : "روز بسته شد؛ هیچ درسی ثبت نشد"}</Notice>;
  }
  return (
    <Notice tone="success">
      <p>همه‌ی درس‌های تیک‌خورده ثبت شد ✓</p>
      <p>تکلیف‌ها را می‌توانی جداگانه از پروفایل یا «ثبت تدریس» ثبت کنی</p>
    </Notice>
  );
}

function NoLessons({ isPreview }: { isPreview: boolean }) {
  return (
    <EmptyState
      icon={CalendarX2}
      tone="sun"
      title={isPreview ? "برنامه‌ای برای روز کاری بعد ثبت نشده" : "برنامه‌ای برای امروز ثبت نشده"}
      description="برنامه‌ی هفتگی را تنظیم کن تا درس‌های هر روز اینجا بیاید"
    >
      <Link href={linkTo("/schedule")} className={emptyStateActionClass}>
        تنظیم برنامه‌ی هفتگی
      </Link>
    </EmptyState>
  );
}

function Skeleton() {
  return (
    <>
      <div className="skeleton h-11" />
      <div className="skeleton h-96 rounded-lg" />
    </>
  );
}
