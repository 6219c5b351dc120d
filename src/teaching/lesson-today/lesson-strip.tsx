import { Check } from "lucide-react";
import { type ReactNode, useEffect, useEffectEvent, useLayoutEffect, useState } from "react";
import type { DayLesson } from "@/lessons/day-lesson";
import { cn } from "@/shell/controls/cn";
import { SnapStrip, SnapStripPane, useChipStrip, useSnapStrip } from "@/shell/controls/snap-strip";
import { useMoment } from "@/shell/use-moment";

const HIGHLIGHT_MS = 2000;

interface LessonStripProps {
  lessons: readonly DayLesson[];
  recordedIds: ReadonlySet<string>;
  /** The subject for which the teacher has come. */
  askedSubjectId: string | null;
  renderCard: (lesson: DayLesson) => ReactNode;
}

/** One lesson at a time, turned by a swipe or by its chip. */
export function LessonStrip({ lessons, recordedIds, askedSubjectId, renderCard }: LessonStripProps) {
  const [chosenId, setChosenId] = useState(askedSubjectId);
  const ids = lessons.map((lesson) => lesson.subjectId);
  const shownId = ids.find((id) => id === chosenId) ?? ids[0] ?? "";
  const { containerRef, focusPane, showPane } = useSnapStrip({ ids, onActiveChange: setChosenId });
  const { stripRef, centerChip } = useChipStrip();
  const [isHighlighted] = useMoment(HIGHLIGHT_MS, true);

  // The strip opens on the subject, and stays with it when the day gets other lessons.
  const place = useEffectEvent(() => showPane(shownId));
  const idList = ids.join();
  useLayoutEffect(() => {
    if (idList) place();
  }, [idList]);
  useEffect(() => centerChip(shownId), [centerChip, shownId]);

  return (
    <>
      <div ref={stripRef} className="chip-row -mx-(--gutter) px-(--gutter) py-1 lg:-mx-1 lg:px-1">
        {lessons.map(({ subjectId, subjectName, mergedSession }) => (
          <button
            key={subjectId}
            id={`chip-${subjectId}`}
            type="button"
            data-strip-chip={subjectId}
            aria-pressed={subjectId === shownId}
            onClick={() => focusPane(subjectId)}
            className="chip press touch-area flex-none"
          >
            {recordedIds.has(subjectId) && <Check aria-label="ثبت شده" className="size-4" />}
            {subjectName}
            {mergedSession && <span className="badge cat-sun">ادغام</span>}
          </button>
        ))}
      </div>
      <SnapStrip containerRef={containerRef} className="-mx-(--gutter) -mt-1 gap-0 pt-1 pb-2">
        {lessons.map((lesson) => (
          <SnapStripPane
            key={lesson.scheduleId}
            paneId={lesson.subjectId}
            htmlId={`teaching-card-${lesson.subjectId}`}
            // A long plan makes the page long only while it is looked at.
            className={cn("px-(--gutter)", lesson.subjectId !== shownId && "max-h-[60vh] overflow-clip")}
          >
            <div
              className={cn(
                "rounded-lg outline-4 outline-transparent transition-[outline-color] duration-500",
                isHighlighted && lesson.subjectId === askedSubjectId && "outline-highlight",
              )}
            >
              {renderCard(lesson)}
            </div>
          </SnapStripPane>
        ))}
      </SnapStrip>
    </>
  );
}
