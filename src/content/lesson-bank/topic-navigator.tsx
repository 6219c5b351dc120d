import { ChevronLeft, ChevronRight } from "lucide-react";
import { Fragment, useEffect } from "react";
import { Button } from "@/shell/controls/button";
import { cn } from "@/shell/controls/cn";
import { useChipStrip } from "@/shell/controls/snap-strip";
import type { LessonContent } from "@/store/core/records";
import { toPersianDigits } from "@/store/rules/digits";
import { chapterOf } from "./chapters";

interface TopicNavigatorProps {
  siblings: readonly LessonContent[];
  index: number;
  onGo: (id: string) => void;
}

/** Leafs through the topics of the subject, or jumps to one by its dot. */
export function TopicNavigator({ siblings, index, onGo }: TopicNavigatorProps) {
  const { stripRef, centerChip } = useChipStrip();
  const [previous, current, next] = [siblings[index - 1], siblings[index], siblings[index + 1]];
  const currentId = current?.id;
  useEffect(() => {
    if (currentId) centerChip(currentId);
  }, [centerChip, currentId]);
  return (
    <nav className="rounded-md bg-muted">
      <div className="flex min-h-12 items-center justify-between px-1">
        <Button
          variant="ghost"
          size="icon"
          aria-label="مبحث قبلی"
          disabled={!previous}
          onClick={() => previous && onGo(previous.id)}
        >
          <ChevronRight />
        </Button>
        <span aria-live="polite" className="font-semibold text-sm">
          مبحث {toPersianDigits(index + 1)} از {toPersianDigits(siblings.length)}
        </span>
        <Button
          variant="ghost"
          size="icon"
          aria-label="مبحث بعدی"
          disabled={!next}
          onClick={() => next && onGo(next.id)}
        >
          <ChevronLeft />
        </Button>
      </div>
      <div ref={stripRef} className="chip-row items-center gap-0 overscroll-x-contain px-2">
        {siblings.map((topic, place) => {
          const before = siblings[place - 1];
          const isCurrent = topic.id === currentId;
          return (
            <Fragment key={topic.id}>
              {before && chapterOf(before) !== chapterOf(topic) && (
                <span aria-hidden className="h-px w-3 flex-none bg-control-line" />
              )}
              <button
                type="button"
                data-strip-chip={topic.id}
                title={topic.topic}
                aria-label={`رفتن به ${topic.topic}`}
                aria-current={isCurrent || undefined}
                onClick={() => onGo(topic.id)}
                className="grid h-11 w-6 flex-none place-items-center rounded-sm -outline-offset-3 first:ms-auto last:me-auto"
              >
                <span
                  className={cn(
                    "size-2 rounded-full bg-control-line",
                    topic.isChapterEnd && "bg-info",
                    isCurrent && "size-3.5 bg-primary",
                  )}
                />
              </button>
            </Fragment>
          );
        })}
      </div>
    </nav>
  );
}
