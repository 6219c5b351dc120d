import { useEffect, useRef, useState } from "react";
import { cn } from "@/shell/controls/cn";
import { ResponsiveSheet } from "@/shell/controls/responsive-sheet";
import { SearchField } from "@/shell/controls/search-field";
import type { LessonContent } from "@/store/core/records";
import { chapterName } from "@/store/rules/chapter-name";
import { toPersianDigits, toPersianText } from "@/store/rules/digits";
import { ChapterChips } from "./chapter-chips";
import { ChapterTitle } from "./chapter-title";
import { chapterOf, groupByChapter } from "./chapters";

interface TopicListSheetProps {
  open: boolean;
  siblings: readonly LessonContent[];
  currentId: string | undefined;
  onGo: (id: string) => void;
  onClose: () => void;
}

/** All topics of the subject. What was looked for stays until the plan is closed. */
export function TopicListSheet({ open, siblings, currentId, onGo, onClose }: TopicListSheetProps) {
  const [search, setSearch] = useState("");
  const [chosen, setChapter] = useState<number>();
  // The chosen chapter may have lost its last topic to another one.
  const chapter = siblings.some((topic) => chapterOf(topic) === chosen) ? chosen : undefined;
  const words = search.trim();
  const shown = siblings.filter(
    (topic) => (chapter === undefined || chapterOf(topic) === chapter) && (topic.topic ?? "").includes(words),
  );
  const count =
    words || chapter !== undefined
      ? `${toPersianDigits(shown.length)} از ${toPersianDigits(siblings.length)}`
      : toPersianDigits(siblings.length);
  return (
    <ResponsiveSheet
      open={open}
      title="مباحث این درس"
      onClose={onClose}
      frameClassName="h-[68vh]"
      bodyClassName="pb-0"
    >
      <div className="grid gap-2">
        <SearchField
          label="جست‌وجو در عنوان مباحث"
          clearLabel="پاک کردن جست‌وجو"
          value={search}
          onChange={setSearch}
        />
        <ChapterChips
          chapters={groupByChapter(siblings).map(({ number }) => number)}
          value={chapter}
          allLabel="همه‌ی فصل‌ها"
          onChange={setChapter}
        />
      </div>
      {shown.length === 0 && (
        <p className="py-8 text-center text-muted-foreground">مبحثی با این عنوان پیدا نشد</p>
      )}
      <TopicList topics={shown} currentId={currentId} onGo={onGo} />
      <p className="sticky bottom-0 -mx-4 border-line border-t bg-sheet px-4 py-2.5 text-center text-muted-foreground text-sm">
        {count} مبحث
      </p>
    </ResponsiveSheet>
  );
}

interface TopicListProps extends Pick<TopicListSheetProps, "currentId" | "onGo"> {
  topics: readonly LessonContent[];
}

function TopicList({ topics, currentId, onGo }: TopicListProps) {
  const currentRow = useRef<HTMLButtonElement>(null);
  useEffect(() => {
    currentRow.current?.scrollIntoView({ block: "center" });
  }, []);
  return groupByChapter(topics).map(({ number, topics: inChapter }) => (
    <section key={number} className="pb-2">
      <h3 className="px-1 pt-3 pb-1 font-bold text-sm">
        <ChapterTitle name={number === 0 ? "پیش از فصل ۱" : chapterName(number)} count={inChapter.length} />
      </h3>
      {inChapter.map(({ id, topic, editsByTeacher }) => (
        <button
          key={id}
          ref={id === currentId ? currentRow : undefined}
          type="button"
          aria-current={id === currentId || undefined}
          onClick={() => onGo(id)}
          className={cn(
            "flex min-h-12 w-full items-center gap-3 rounded-sm px-3 py-2 text-start -outline-offset-3 active:bg-muted",
            id === currentId && "bg-highlight font-semibold text-highlight-foreground",
          )}
        >
          <span className="wrap-anywhere min-w-0 flex-1">{toPersianText(topic) || "(بدون عنوان)"}</span>
          {editsByTeacher && (
            <span
              role="img"
              aria-label="ویرایش‌شده توسط تو"
              title="ویرایش‌شده توسط تو"
              className="size-2 flex-none rounded-full bg-info"
            />
          )}
        </button>
      ))}
    </section>
  ));
}
