import { Check, X } from "lucide-react";
import { useId, useState } from "react";
import { type ChapterTopicStatus, teachingService } from "@/lessons/teaching-service";
import { useRecordLesson } from "@/lessons/use-record-lesson";
import { Button, Spinner } from "@/shell/controls/button";
import { Checkbox } from "@/shell/controls/checkbox";
import { cn } from "@/shell/controls/cn";
import { ErrorBanner } from "@/shell/controls/error-banner";
import { ActionError } from "@/shell/controls/field";
import { PersianDatePicker } from "@/shell/controls/persian-date-picker";
import { useLiveQuery } from "@/shell/use-live-query";
import { useWrite } from "@/shell/use-write";
import type { Subject } from "@/store/core/records";
import { getTodayString } from "@/store/rules/dates";
import { toPersianDigits, toPersianText } from "@/store/rules/digits";
import { toggled } from "@/store/rules/toggled";
import { BackButton } from "./chapter-step";
import { READING, readChapterTopics } from "./makeup-reads";

interface TopicsStepProps {
  classroomId: string;
  subject: Subject;
  chapter: number;
  /** Of the session, or "" for none. */
  date: string;
  onDate: (date: string) => void;
  onBack: () => void;
}

const NOT_STORED = "ذخیره نشد — دوباره تلاش کن";

/** What was taught together on one day is ticked and stored as one record. */
export function TopicsStep({ classroomId, subject, chapter, date, onDate, onBack }: TopicsStepProps) {
  const topics = useLiveQuery(readChapterTopics, [classroomId, subject.id, subject.grade, chapter], READING);
  const [ticked, setTicked] = useState<readonly string[]>([]);
  const { recordLesson, isSubmitting, error } = useRecordLesson();

  const open = (topics.data ?? []).filter(isOpen).map(({ content }) => content.id);
  // What was taught or dropped elsewhere meanwhile can't be chosen any more.
  const chosen = ticked.filter((id) => open.includes(id));

  const record = () =>
    recordLesson({ classroomId, subjectId: subject.id, lessonContentIds: chosen, date }, () => setTicked([]));

  return (
    <>
      <BackButton onClick={onBack}>تغییر فصل</BackButton>
      {topics.error && <ErrorBanner>{topics.error}</ErrorBanner>}
      <p className="text-muted-foreground text-sm">
        مباحثی که در این جلسه تدریس کردی را علامت بزن — می‌توانی چند مبحث را هم‌زمان انتخاب کنی.
      </p>
      {open.length > 0 && (
        <Button
          variant="text"
          className="justify-self-start text-sm"
          onClick={() => setTicked(chosen.length ? [] : open)}
        >
          {chosen.length ? "لغو انتخاب همه" : "انتخاب همه"}
        </Button>
      )}
      <ul className="card rows empty:hidden">
        {topics.data?.map((topic) => (
          <MakeupTopicRow
            key={topic.content.id}
            classroomId={classroomId}
            topic={topic}
            isChosen={chosen.includes(topic.content.id)}
            onToggle={(id) => setTicked(toggled(chosen, id))}
          />
        ))}
      </ul>
      <PersianDatePicker
        label="تاریخ این جلسه"
        placeholder="تاریخ را انتخاب کن"
        value={date}
        onChange={onDate}
        max={getTodayString()}
      />
      {error && <ActionError>{error}</ActionError>}
      <Button size="lg" busy={isSubmitting} disabled={!chosen.length || !date} onClick={() => void record()}>
        {recordLabel(chosen.length, isSubmitting)}
      </Button>
    </>
  );
}

function isOpen({ status }: ChapterTopicStatus): boolean {
  return status === "pending" || status === "deferred";
}

function recordLabel(count: number, isBusy: boolean): string {
  if (isBusy) return "در حال ثبت...";
  return count ? `ثبت ${toPersianDigits(count)} مبحث` : "حداقل یک مبحث را انتخاب کن";
}

const ACTIONS: Readonly<Record<ChapterTopicStatus["status"], string>> = {
  pending: "رد کن",
  deferred: "لغو تعویق",
  taught: "لغو",
  skipped: "لغو",
};

interface MakeupTopicRowProps {
  classroomId: string;
  topic: ChapterTopicStatus;
  isChosen: boolean;
  onToggle: (id: string) => void;
}

function MakeupTopicRow({ classroomId, topic, isChosen, onToggle }: MakeupTopicRowProps) {
  const { content, status } = topic;
  const { id, subjectId } = content;
  const title = useId();
  const { isBusy, error, run } = useWrite();

  function correct() {
    if (status === "taught") {
      void run(
        () => teachingService.untaughtTopic(classroomId, subjectId, id),
        () => "خطا در لغو ثبت تدریس",
      );
    } else if (status === "pending") {
      void run(() => teachingService.skipTopic(classroomId, subjectId, id), NOT_STORED);
    } else {
      void run(() => teachingService.unskipTopic(classroomId, id), NOT_STORED);
    }
  }

  const words = (
    <span className="grid justify-items-start gap-0.5">
      <span id={title} className={cn(status === "skipped" && "text-muted-foreground")}>
        {toPersianText(content.topic) || "(بدون عنوان)"}
      </span>
      {status === "deferred" && <span className="badge badge-warning">در انتظار تدریس</span>}
    </span>
  );
  return (
    <li className="flex min-h-13 flex-wrap items-center gap-2 py-1.5 ps-4 pe-2">
      {isOpen(topic) ? (
        // biome-ignore lint/a11y/noLabelWithoutControl: the checkbox is the label's first child.
        <label className="flex min-h-11 flex-1 items-center gap-3">
          <Checkbox
            aria-label="انتخاب مبحث"
            aria-describedby={title}
            checked={isChosen}
            onChange={() => onToggle(id)}
          />
          {words}
        </label>
      ) : (
        <span className="flex min-h-11 flex-1 items-center gap-3">
          {status === "taught" ? (
            <Check aria-hidden className="size-5.5 flex-none text-success-foreground" />
          ) : (
            <X aria-hidden className="size-5.5 flex-none text-muted-foreground" />
          )}
          {words}
        </span>
      )}
      {isBusy ? (
        <Spinner className="mx-4" />
      ) : (
        <Button variant="ghost" size="sm" className="flex-none text-primary-ink" onClick={correct}>
          {ACTIONS[status]}
        </Button>
      )}
      {error && (
        <div className="basis-full">
          <ActionError>{error}</ActionError>
        </div>
      )}
    </li>
  );
}
