import { CalendarHeart, CheckCheck, RotateCcw, TriangleAlert } from "lucide-react";
import { memo, useId, useState } from "react";
import { Link } from "wouter";
import { LessonPlanView } from "@/content/plan/lesson-plan-view";
import type { DayLesson } from "@/lessons/day-lesson";
import { FreeTeachingState } from "@/lessons/free-teaching-state";
import type { SkipDecision } from "@/lessons/teaching-service";
import { middlePendingBetween, type TopicQueueItem } from "@/lessons/topic-queue";
import { linkTo } from "@/shell/addresses";
import { Button, buttonClass } from "@/shell/controls/button";
import { cn } from "@/shell/controls/cn";
import { EmptyState } from "@/shell/controls/empty-state";
import { Fold } from "@/shell/controls/fold";
import { Notice } from "@/shell/controls/notice";
import { subjectColorCategory } from "@/shell/controls/subject-colors";
import { subjectIcons } from "@/shell/controls/subject-icons";
import type { MergedSession } from "@/store/core/records";
import { toPersianDigits, toPersianText } from "@/store/rules/digits";
import { ProgressStatusBadge } from "@/timetable/week/progress-status-badge";
import { AheadQuestion } from "./ahead-question";
import { calendarHintText } from "./calendar-hint-text";
import { MergedPlanView } from "./merged-plan-view";
import { PlanNotDownloadedCard } from "./plan-not-downloaded-card";
import { SyllabusStatusNotice } from "./syllabus-status-notice";
import { TopicNavigator } from "./topic-navigator";

/** Long, and drawn anew only with another topic. */
const PlanView = memo(LessonPlanView);

interface TodayLessonCardProps {
  lesson: DayLesson;
  progressAlertsEnabled?: boolean;
  /** Whether the subject has a record of today. */
  recordedToday?: boolean;
  // Each ends with true once it is stored. Their failures are shown by the page.
  onRecord: (lesson: DayLesson) => Promise<boolean>;
  onRecordAhead: (
    lesson: DayLesson,
    lessonContentId: string,
    decisions: readonly SkipDecision[],
  ) => Promise<boolean>;
  onCancelMerge: (mergedSessionId: string) => Promise<boolean>;
}

/** Where a class stands in one subject, and the button that records its next topic. */
export function TodayLessonCard({
  lesson,
  progressAlertsEnabled = false,
  recordedToday = false,
  onRecord,
  onRecordAhead,
  onCancelMerge,
}: TodayLessonCardProps) {
  const heading = useId();
  const { content, topicQueue, mergedSession } = lesson;
  // The chosen topic and not its place: the queue changes with every record.
  const [chosenId, setChosenId] = useState<string>();
  const [passedOver, setPassedOver] = useState<TopicQueueItem[]>();
  const [isBusy, setBusy] = useState(false);

  const placeOf = (id?: string) => topicQueue.findIndex((item) => item.content.id === id);
  const index = mergedSession || placeOf(chosenId) < 0 ? placeOf(content?.id) : placeOf(chosenId);
  const shown = topicQueue[index];
  const isCurrent = shown?.content.id === content?.id;

  async function whileBusy(action: () => Promise<boolean>): Promise<boolean> {
    setBusy(true);
    const isStored = await action();
    setBusy(false);
    return isStored;
  }

  async function recordAhead(topicId: string, decisions: readonly SkipDecision[]) {
    const isStored = await whileBusy(() => onRecordAhead(lesson, topicId, decisions));
    // After a refusal the next tap asks anew: some of the topics in between may be recorded by then.
    setPassedOver(undefined);
    if (isStored) setChosenId(undefined);
  }

  function record() {
    if (!shown || isCurrent) return whileBusy(() => onRecord(lesson));
    const between = middlePendingBetween(topicQueue, shown.content.id);
    if (between.length) setPassedOver(between);
    else void recordAhead(shown.content.id, []);
  }

  const plan = mergedSession ? (
    <MergedPlanView plan={mergedSession.mergedPlan} />
  ) : shown?.content.isPlanAvailable ? (
    <PlanView content={shown.content} color={lesson.subjectColor} />
  ) : (
    shown &&
    shown.content.isPlanPublished !== false && <PlanNotDownloadedCard section={shown.content.section} />
  );

  return (
    <article
      aria-labelledby={heading}
      className={cn("card grid", plan && "lg:grid-cols-[minmax(0,1fr)_minmax(0,1.2fr)]")}
    >
      <div className="grid content-start gap-4 p-4 lg:p-6">
        <LessonHeader headingId={heading} lesson={lesson} progressAlertsEnabled={progressAlertsEnabled} />
        {!content && (
          <NothingNext
            lesson={lesson}
            recordedToday={recordedToday}
            isBusy={isBusy}
            onRecord={() => void whileBusy(() => onRecord(lesson))}
          />
        )}
        {content && mergedSession && (
          <MergedTopics session={mergedSession} onCancel={() => onCancelMerge(mergedSession.id)} />
        )}
        {content && !mergedSession && shown && (
          <>
            <TopicNavigator
              queue={topicQueue}
              index={index}
              onMove={(item) => {
                setPassedOver(undefined);
                setChosenId(item.content.id);
              }}
            />
            <h3 className="wrap-anywhere font-extrabold text-2xl">
              {toPersianText(shown.content.topic) || "(بدون عنوان)"}
            </h3>
            {isCurrent && <TopicNotices lesson={lesson} progressAlertsEnabled={progressAlertsEnabled} />}
          </>
        )}
        {passedOver && shown && shown.content.id === chosenId ? (
          <AheadQuestion
            topic={shown.content.topic}
            count={passedOver.length}
            isBusy={isBusy}
            onAnswer={(kind) =>
              void recordAhead(
                shown.content.id,
                passedOver.map((item) => ({ lessonContentId: item.content.id, kind })),
              )
            }
            onCancel={() => setPassedOver(undefined)}
          />
        ) : (
          content &&
          (isCurrent || shown?.status !== "taught") && (
            <Button size="lg" busy={isBusy} onClick={record}>
              {isBusy ? "در حال ثبت..." : mergedSession ? "ثبت هر دو مبحث یکجا" : "ثبت تدریس"}
            </Button>
          )
        )}
      </div>
      {plan && (
        <div
          id={`plan-top-${lesson.subjectId}`}
          className="border-line border-t p-4 lg:border-s lg:border-t-0 lg:p-6"
        >
          {plan}
        </div>
      )}
    </article>
  );
}

type HeaderProps = Pick<TodayLessonCardProps, "lesson" | "progressAlertsEnabled">;

function LessonHeader({ headingId, lesson, progressAlertsEnabled }: HeaderProps & { headingId: string }) {
  const { subjectName, subjectColor, subjectIcon, periodsToday = 1, progressStatus, mergedSession } = lesson;
  const Icon = subjectIcons[subjectIcon] ?? subjectIcons.book;
  const isShown = progressStatus && (progressStatus !== "behind" || progressAlertsEnabled);
  const category = mergedSession ? "sun" : subjectColorCategory(subjectColor);
  return (
    <header className="flex flex-wrap items-center gap-3">
      <span className={`cat-${category} grid size-11 flex-none place-items-center rounded-md`}>
        {Icon && <Icon aria-hidden className="size-6 text-(--cat-vivid)" />}
      </span>
      <div className="min-w-0 flex-1">
        <h2 id={headingId} className="wrap-anywhere font-bold text-lg">
          {subjectName}
        </h2>
        {periodsToday > 1 && (
          <p className="text-muted-foreground text-sm">{toPersianDigits(periodsToday)} زنگ در این برنامه</p>
        )}
      </div>
      {mergedSession ? (
        <span className="badge cat-sun">ادغام</span>
      ) : (
        isShown && <ProgressStatusBadge status={progressStatus} />
      )}
    </header>
  );
}

/** What the next topic brings with it. */
function TopicNotices({ lesson, progressAlertsEnabled }: HeaderProps) {
  const { contentDeferred, calendarHint, progressStatus, completedTopics, targetTopics } = lesson;
  const isBehind = progressAlertsEnabled && progressStatus === "behind";
  return (
    <>
      {contentDeferred && (
        <Notice tone="info" icon={RotateCcw}>
          این مبحث را به تعویق انداخته بودی — مبحث دست‌نخورده‌ای نمانده و دوباره در نوبت است
        </Notice>
      )}
      {calendarHint && (
        <Notice tone="info" icon={CalendarHeart}>
          {calendarHintText(calendarHint)}
        </Notice>
      )}
      {isBehind && completedTopics !== undefined && targetTopics !== undefined && (
        <div className="flex flex-wrap items-center justify-between gap-2 font-medium text-sm">
          <p className="flex items-center gap-2 text-warning-foreground">
            <TriangleAlert aria-hidden className="size-4" />
            {toPersianDigits(targetTopics - completedTopics)} مبحث عقب‌افتاده
          </p>
          <Link href={linkTo("/reports/teaching")} className={buttonClass({ variant: "text" })}>
            برنامه‌ریزی جبران
          </Link>
        </div>
      )}
    </>
  );
}

interface NothingNextProps {
  lesson: DayLesson;
  recordedToday: boolean;
  isBusy: boolean;
  onRecord: () => void;
}

function NothingNext({ lesson, recordedToday, isBusy, onRecord }: NothingNextProps) {
  if (lesson.contentless) {
    return <FreeTeachingState recordedToday={recordedToday} busy={isBusy} onRecord={onRecord} />;
  }
  if (!lesson.hasContentBank) return <SyllabusStatusNotice />;
  return <EmptyState compact icon={CheckCheck} title="همه‌ی مباحث این درس تدریس شده‌اند" />;
}

interface MergedTopicsProps {
  session: MergedSession;
  onCancel: () => Promise<boolean>;
}

function MergedTopics({ session, onCancel }: MergedTopicsProps) {
  const [isCancelling, setCancelling] = useState(false);
  const { mergedPlan, sourceItems, focusGuidance } = session;

  async function cancel() {
    setCancelling(true);
    await onCancel();
    setCancelling(false);
  }

  return (
    <>
      <div className="flex items-start gap-3">
        <h3 className="wrap-anywhere min-w-0 flex-1 font-extrabold text-2xl">
          {toPersianDigits(mergedPlan.topic)}
        </h3>
        <Button variant="secondary" size="sm" title="لغو ادغام" busy={isCancelling} onClick={cancel}>
          لغو
        </Button>
      </div>
      <p className="text-muted-foreground">
        {toPersianDigits(`${sourceItems[0]?.lessonContentTitle} + ${sourceItems[1]?.lessonContentTitle}`)}
      </p>
      <Fold bare title="راهنمای تمرکز">
        <p>{toPersianDigits(focusGuidance)}</p>
      </Fold>
    </>
  );
}
