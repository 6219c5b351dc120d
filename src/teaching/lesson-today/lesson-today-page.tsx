import { CalendarX2 } from "lucide-react";
import { useEffect, useState } from "react";
import { Link, useSearch } from "wouter";
import { syllabusStatusStore } from "@/content/packages/syllabus-status-store";
import type { DayLesson } from "@/lessons/day-lesson";
import type { TeachingTodayData } from "@/lessons/lesson-today-service";
import { type SkipDecision, teachingService } from "@/lessons/teaching-service";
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
import { repositories } from "@/store/repositories/repositories";
import { LessonStrip } from "./lesson-strip";
import type { TeachingReviewSession } from "./teaching-review";
import { TeachingReviewStrip } from "./teaching-review-strip";
import { TodayLessonCard } from "./today-lesson-card";
import { useEndOfDay } from "./use-end-of-day";
import { useTeachingDay } from "./use-teaching-day";

const loadEndOfDay = () => import("./end-of-day-sheet").then((module) => module.EndOfDaySheet);

const loadHomework = () =>
  import("@/assessment/homework/homework-suggestion-sheet").then((module) => module.HomeworkSuggestionSheet);

const NOT_RECORDED = "خطا در ثبت تدریس";

/** The lessons of the day, one at a time, each with the button that records it. */
export function LessonTodayPage() {
  const { classroom } = useActiveClassroom();
  useEffect(() => void syllabusStatusStore.ensure(), []);
  return classroom && <TeachingDay classroom={classroom} />;
}

function TeachingDay({ classroom }: { classroom: Classroom }) {
  const classroomId = classroom.id;
  const { day, error: loadError, records } = useTeachingDay(classroom);
  const { isBusy, error: writeError, run } = useWrite();
  const endOfDay = useEndOfDay();
  const EndOfDaySheet = useLaterView(loadEndOfDay, endOfDay.isOpen);
  const [hasBatchHint, setBatchHint] = useState(false);
  const [taught, setTaught] = useState<DayLesson>();
  const [isHomeworkOpen, setHomeworkOpen] = useState(false);
  const HomeworkSheet = useLaterView(loadHomework, isHomeworkOpen);
  const askedSubjectId = new URLSearchParams(useSearch()).get("subjectId");

  const recordedIds = new Set(records.data?.map((entry) => entry.subjectId));
  const error = writeError ?? endOfDay.error;
  const isReady = day !== undefined && (records.data !== undefined || records.error !== null);

  /** The lesson as it was recorded: by now the day shows the next topic. */
  function offerHomework(lesson: DayLesson, isRepeat: boolean) {
    setBatchHint(isRepeat);
    setTaught(lesson);
    setHomeworkOpen(true);
  }

  async function record(lesson: DayLesson): Promise<boolean> {
    const { subjectId, content, mergedSession, secondaryContent } = lesson;
    const isRepeat = recordedIds.has(subjectId);
    const topics = [content, mergedSession && secondaryContent].filter((topic) => !!topic);
    const lessonContentIds = topics.map(({ id }) => id);
    const isStored = await run(
      () => teachingService.recordLesson({ classroomId, subjectId, lessonContentIds }),
      NOT_RECORDED,
    );
    if (isStored && content) offerHomework(lesson, isRepeat);
    return isStored;
  }

  async function recordAhead(
    lesson: DayLesson,
    lessonContentId: string,
    decisions: readonly SkipDecision[],
  ): Promise<boolean> {
    const { subjectId, topicQueue } = lesson;
    const isRepeat = recordedIds.has(subjectId);
    const chosen = topicQueue.find((item) => item.content.id === lessonContentId);
    const isStored = await run(
      () => teachingService.recordAhead(classroomId, subjectId, lessonContentId, decisions),
      NOT_RECORDED,
    );
    if (isStored) offerHomework({ ...lesson, content: chosen?.content ?? lesson.content }, isRepeat);
    return isStored;
  }

  function cancelMerge(id: string): Promise<boolean> {
    return run(
      () => repositories.mergedSession.deactivate(id),
      () => "ذخیره نشد — دوباره تلاش کن",
    );
  }

  function takeBack({ recordId, ownHomeworkIds }: TeachingReviewSession): Promise<boolean> {
    return run(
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
          <TeachingReviewStrip entries={records.data ?? []} isUndoing={isBusy} onUndo={takeBack} />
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
          <DayLine day={day} recordedIds={recordedIds} onEndDay={() => endOfDay.open(day, recordedIds)} />
          {endOfDay.recordedCount !== undefined && <ClosedNotice recordedCount={endOfDay.recordedCount} />}
          {day.lessons.length > 0 ? (
            <LessonStrip
              lessons={day.lessons}
              recordedIds={recordedIds}
              askedSubjectId={askedSubjectId}
              renderCard={(lesson) => (
                <TodayLessonCard
                  lesson={lesson}
                  progressAlertsEnabled={day.progressAlertsEnabled}
                  recordedToday={recordedIds.has(lesson.subjectId)}
                  onRecord={record}
                  onRecordAhead={recordAhead}
                  onCancelMerge={cancelMerge}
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
          {...taught}
          open={isHomeworkOpen}
          onSkip={() => setHomeworkOpen(false)}
          onCreated={() => setHomeworkOpen(false)}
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
  recordedIds: ReadonlySet<string>;
  onEndDay: () => void;
}

/** Which day this is, and how to end it. */
function DayLine({ day, recordedIds, onEndDay }: DayLineProps) {
  const { isPreview, displayDate, previewDisplayDate, lessons } = day;
  if (isPreview) return <p className="font-semibold">برنامه: {previewDisplayDate}</p>;
  const areAllRecorded = lessons.every((lesson) => recordedIds.has(lesson.subjectId));
  return (
    <>
      <div className="flex min-h-11 flex-wrap items-center justify-between gap-2">
        <p className="font-semibold">{displayDate}</p>
        {!areAllRecorded && (
          <Button variant="outline" size="sm" onClick={onEndDay}>
            اتمام امروز
          </Button>
        )}
      </div>
      {areAllRecorded && lessons.length > 0 && (
        <Notice tone="success" role="status">
          همه‌ی تدریس‌های امروز ثبت شد ✓
        </Notice>
      )}
    </>
  );
}

function ClosedNotice({ recordedCount }: { recordedCount: number }) {
  if (recordedCount === 0) {
    return (
      <Notice tone="success" role="status">
        روز بسته شد؛ هیچ درسی ثبت نشد
      </Notice>
    );
  }
  return (
    <Notice tone="success" role="status">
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
