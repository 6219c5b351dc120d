import {
  BookOpen,
  Check,
  CircleDashed,
  Clock,
  Lock,
  type LucideIcon,
  Search,
  SkipForward,
} from "lucide-react";
import { memo, useDeferredValue, useMemo, useState } from "react";
import { normalizeTopicSearch } from "@/content/model/topic-search";
import { cn } from "@/shell/controls/cn";
import { EmptyState } from "@/shell/controls/empty-state";
import { ListRow } from "@/shell/controls/list-row";
import { SearchField } from "@/shell/controls/search-field";
import { SectionHeading } from "@/shell/controls/section-heading";
import type { LessonContent } from "@/store/core/records";
import { toPersianDigits, toPersianText } from "@/store/rules/digits";
import { ChapterChips } from "./chapter-chips";
import { ChapterTitle } from "./chapter-title";
import { chapterName, chapterOf, groupByChapter } from "./chapters";
import type { LessonBankData, LessonBankStatus } from "./lesson-bank-store";

const LESSON_BANK_STATUS_CONFIG: Record<
  LessonBankStatus,
  { label: string; icon: LucideIcon; className: string }
> = {
  taught: { label: "تدریس شده", icon: Check, className: "bg-success-tint text-success-foreground" },
  skipped: { label: "تدریس نمی‌شود", icon: SkipForward, className: "bg-muted text-muted-foreground" },
  deferred: { label: "در انتظار تدریس", icon: Clock, className: "bg-warning-tint text-warning-foreground" },
  upcoming: { label: "پیش‌رو", icon: CircleDashed, className: "text-muted-foreground" },
};

interface SubjectTopicsProps extends Pick<LessonBankData, "statusMap"> {
  topics: readonly LessonContent[];
  onOpen: (id: string) => void;
}

/** The topics of one subject by their chapters. */
export const SubjectTopics = memo(function SubjectTopics({ topics, statusMap, onOpen }: SubjectTopicsProps) {
  const [search, setSearch] = useState("");
  const [chosen, setChapter] = useState<number>();
  // The chosen chapter may have lost its last topic to another one.
  const chapter = topics.some((topic) => chapterOf(topic) === chosen) ? chosen : undefined;
  // A letter shows at once, the list follows.
  const words = normalizeTopicSearch(useDeferredValue(search));
  const shown = useMemo(
    () =>
      topics.filter(
        (topic) =>
          (chapter === undefined || chapterOf(topic) === chapter) &&
          (!words || normalizeTopicSearch(topic.topic).includes(words)),
      ),
    [topics, chapter, words],
  );
  return (
    <div className="grid gap-2">
      <SearchField label="جست‌وجو در عنوان مباحث" clearLabel="پاک کردن" value={search} onChange={setSearch} />
      <ChapterChips
        chapters={groupByChapter(topics).map(({ number }) => number)}
        value={chapter}
        allLabel="همه فصل‌ها"
        onChange={setChapter}
      />
      {shown.length === 0 && (
        <EmptyState
          icon={words ? Search : BookOpen}
          tone="ocean"
          title={words ? "مبحثی با این عنوان پیدا نشد" : "برای این درس هنوز محتوایی ثبت نشده"}
        />
      )}
      <Chapters topics={shown} statusMap={statusMap} onOpen={onOpen} />
    </div>
  );
});

const Chapters = memo(function Chapters({ topics, statusMap, onOpen }: SubjectTopicsProps) {
  return (
    <div className="grid grid-cols-1 items-start gap-2 lg:grid-cols-2 lg:gap-x-6">
      {groupByChapter(topics).map(({ number, topics: inChapter }) => (
        <section key={number} className="grid gap-1.5">
          <SectionHeading>
            <ChapterTitle name={chapterName(number)} count={inChapter.length} />
          </SectionHeading>
          <ul
            style={{ containIntrinsicHeight: `auto ${inChapter.length * 3.93}rem` }}
            className="card rows [--rule-start:64px] [content-visibility:auto]"
          >
            {inChapter.map((topic) => (
              <TopicRow
                key={topic.id}
                topic={topic}
                status={statusMap.get(topic.id) ?? "upcoming"}
                onOpen={onOpen}
              />
            ))}
          </ul>
        </section>
      ))}
    </div>
  );
});

interface TopicRowProps {
  topic: LessonContent;
  status: LessonBankStatus;
  onOpen: (id: string) => void;
}

function TopicRow({ topic, status, onOpen }: TopicRowProps) {
  const { label, icon: Icon, className } = LESSON_BANK_STATUS_CONFIG[status];
  const { id, isPlanAvailable, section, pageStart } = topic;
  return (
    <ListRow
      mark={
        <span className={cn("grid size-9 flex-none place-items-center rounded-full", className)}>
          <Icon aria-hidden />
        </span>
      }
      title={toPersianText(topic.topic)}
      detail={
        <>
          {!isPlanAvailable && (
            <>
              <Lock aria-hidden className="me-1 inline size-3.5 align-[-2px]" />
              بخش {toPersianDigits(section)} ·{" "}
            </>
          )}
          {label}
          {pageStart > 0 && ` · صفحه ${toPersianDigits(pageStart)}`}
        </>
      }
      onClick={() => onOpen(id)}
    />
  );
}
