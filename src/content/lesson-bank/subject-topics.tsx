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
import { chapterName } from "@/store/rules/chapter-name";
import { toPersianDigits, toPersianText } from "@/store/rules/digits";
import { ChapterChips } from "./chapter-chips";
import { ChapterTitle } from "./chapter-title";
import { groupByChapter } from "./chapters";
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
  // A letter shows at once, the list follows.
  const words = normalizeTopicSearch(useDeferredValue(search));
  return (
    <div className="grid gap-2">
      <SearchField label="جست‌وجو در عنوان مباحث" clearLabel="پاک کردن" value={search} onChange={setSearch} />
      <FoundTopics topics={topics} words={words} statusMap={statusMap} onOpen={onOpen} />
    </div>
  );
});

interface FoundTopicsProps extends SubjectTopicsProps {
  /** Normalized. */
  words: string;
}

const FoundTopics = memo(function FoundTopics({ topics, words, statusMap, onOpen }: FoundTopicsProps) {
  const [chosen, setChapter] = useState<number>();
  const chapters = useMemo(() => groupByChapter(topics), [topics]);
  // The chosen chapter may have lost its last topic to another one.
  const chapter = chapters.some(({ number }) => number === chosen) ? chosen : undefined;
  const shown = chapters.flatMap(({ number, topics: inChapter }) => {
    if (chapter !== undefined && chapter !== number) return [];
    const found = words
      ? inChapter.filter(({ topic }) => normalizeTopicSearch(topic).includes(words))
      : inChapter;
    return found.length > 0 ? { number, topics: found } : [];
  });
  return (
    <>
      <ChapterChips
        chapters={chapters.map(({ number }) => number)}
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
      <div className="grid grid-cols-1 gap-2">
        {shown.map(({ number, topics: inChapter }) => (
          <section key={number} className="grid grid-cols-1 gap-1.5">
            <SectionHeading>
              <ChapterTitle name={chapterName(number)} count={inChapter.length} />
            </SectionHeading>
            <div
              style={{ containIntrinsicHeight: `auto calc(${inChapter.length} * var(--row))` }}
              className="card overflow-clip [--row:3.93rem] [content-visibility:auto] lg:[--row:1.97rem]"
            >
              {/* The clip takes away the hairline over the second column. */}
              <ul className="rows [--rule-start:64px] [clip-path:inset(1px_0_0)] lg:columns-2 lg:gap-0 lg:*:break-inside-avoid lg:*:only:[column-span:all]">
                {inChapter.map((topic) => (
                  <TopicRow
                    key={topic.id}
                    topic={topic}
                    status={statusMap.get(topic.id) ?? "upcoming"}
                    onOpen={onOpen}
                  />
                ))}
              </ul>
            </div>
          </section>
        ))}
      </div>
    </>
  );
});

interface TopicRowProps {
  topic: LessonContent;
  status: LessonBankStatus;
  onOpen: (id: string) => void;
}

const TopicRow = memo(function TopicRow({ topic, status, onOpen }: TopicRowProps) {
  const { label, icon: Icon, className } = LESSON_BANK_STATUS_CONFIG[status];
  const { id, isPlanAvailable, isPlanPublished, section, pageStart } = topic;
  return (
    <ListRow
      mark={
        <span className={cn("grid size-9 flex-none place-items-center rounded-full", className)}>
          <Icon aria-hidden />
        </span>
      }
      title={toPersianText(topic.topic) || "(بدون عنوان)"}
      detail={
        <>
          {!isPlanAvailable && isPlanPublished !== false && (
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
});
