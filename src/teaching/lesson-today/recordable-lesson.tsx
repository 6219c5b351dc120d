import { useEffect } from "react";
import type { DayLesson } from "@/lessons/day-lesson";
import { type SkipDecision, teachingService } from "@/lessons/teaching-service";
import { useRecordLesson } from "@/lessons/use-record-lesson";
import { useWrite } from "@/shell/use-write";
import { repositories } from "@/store/repositories/repositories";
import { TodayLessonCard } from "./today-lesson-card";

/** What a lesson is storing, or why it couldn't. */
export interface LessonWrite {
  isBusy: boolean;
  error: string | null | undefined;
}

interface RecordableLessonProps {
  classroomId: string;
  /** Of the page. By the clock it may be tomorrow already. */
  date: string;
  lesson: DayLesson;
  progressAlertsEnabled: boolean;
  recordedToday: boolean;
  /** With the lesson as it was recorded: by now the day shows the next topic. */
  onTaught: (lesson: DayLesson, isRepeat: boolean) => void;
  /** Without a write when there is nothing to tell any more. */
  onWrite: (subjectId: string, write?: LessonWrite) => void;
}

/** A lesson's card with writes of its own: the next lesson is recorded while this one is still being stored. */
export function RecordableLesson({
  classroomId,
  date,
  lesson,
  progressAlertsEnabled,
  recordedToday,
  onTaught,
  onWrite,
}: RecordableLessonProps) {
  const { subjectId } = lesson;
  const { recordLesson, ...recording } = useRecordLesson();
  const { run, ...other } = useWrite();

  const isBusy = recording.isSubmitting || other.isBusy;
  const error = recording.error ?? other.error;
  useEffect(() => {
    if (!isBusy && !error) return;
    onWrite(subjectId, { isBusy, error });
    return () => onWrite(subjectId);
  }, [onWrite, subjectId, isBusy, error]);

  function record(taught: DayLesson): Promise<boolean> {
    const { content, mergedSession, secondaryContent } = taught;
    const topics = [content, mergedSession && secondaryContent].filter((topic) => !!topic);
    return recordLesson(
      { classroomId, subjectId, date, lessonContentIds: topics.map(({ id }) => id) },
      () => {
        if (content) onTaught(taught, recordedToday);
      },
    );
  }

  async function recordAhead(taught: DayLesson, topicId: string, decisions: readonly SkipDecision[]) {
    const isStored = await run(
      () => teachingService.recordAhead(classroomId, subjectId, topicId, decisions, date),
      "خطا در ثبت تدریس",
    );
    const chosen = taught.topicQueue.find((item) => item.content.id === topicId);
    if (isStored) onTaught({ ...taught, content: chosen?.content ?? taught.content }, recordedToday);
    return isStored;
  }

  return (
    <TodayLessonCard
      lesson={lesson}
      progressAlertsEnabled={progressAlertsEnabled}
      recordedToday={recordedToday}
      onRecord={record}
      onRecordAhead={recordAhead}
      onCancelMerge={(id) =>
        run(
          () => repositories.mergedSession.deactivate(id),
          () => "ذخیره نشد — دوباره تلاش کن",
        )
      }
    />
  );
}
