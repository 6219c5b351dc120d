import { type ReactNode, useState } from "react";
import { subjectColorVar } from "@/shell/controls/subject-colors";
import { toPersianDigits } from "@/store/rules/digits";
import { groupBy } from "@/store/rules/group-by";
import type { HomeworkWithSubject } from "../homework-service";

/** A screen and a half on a large phone. */
const STEP = 12;

interface HomeworkCardsProps {
  items: readonly HomeworkWithSubject[];
  isGrouped: boolean;
  renderCard: (homework: HomeworkWithSubject) => ReactNode;
}

/** A year's homework is long: what lies further down is drawn as she scrolls there. */
export function HomeworkCards({ items, isGrouped, renderCard }: HomeworkCardsProps) {
  const [count, setCount] = useState(STEP);
  const groups = isGrouped ? [...groupBy(items, (item) => item.subjectId).values()] : [];
  const drawn = new Set((isGrouped ? groups.flat() : items).slice(0, count));
  const listOf = (group: readonly HomeworkWithSubject[]) => (
    <ul className="grid items-start gap-3 lg:grid-cols-2">
      {group.filter((item) => drawn.has(item)).map(renderCard)}
    </ul>
  );
  return (
    <>
      {!isGrouped && listOf(items)}
      {groups.map(
        (group) =>
          drawn.has(group[0]) && (
            <section key={group[0].subjectId} className="grid gap-2">
              <h2 className="mt-2 flex items-center gap-2 px-1 font-bold text-lg">
                <span
                  aria-hidden
                  className="size-3 rounded-full"
                  style={{ backgroundColor: subjectColorVar(group[0].subjectColor) }}
                />
                {group[0].subjectName}
                <span className="font-medium text-muted-foreground text-sm">
                  {toPersianDigits(group.length)} مورد
                </span>
              </h2>
              {listOf(group)}
            </section>
          ),
      )}
      {count < items.length && <EndMark key={count} onNear={() => setCount(count + STEP)} />}
    </>
  );
}

function EndMark({ onNear }: { onNear: () => void }) {
  return (
    <div
      ref={(mark) => {
        if (!mark) return;
        const observer = new IntersectionObserver(([entry]) => entry?.isIntersecting && onNear(), {
          rootMargin: "1200px",
        });
        observer.observe(mark);
        return () => observer.disconnect();
      }}
    />
  );
}
