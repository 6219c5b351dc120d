import { Link } from "wouter";
import { linkTo } from "@/shell/addresses";
import { buttonClass } from "@/shell/controls/button";
import { cn } from "@/shell/controls/cn";
import { ListRow } from "@/shell/controls/list-row";
import { SectionHeading } from "@/shell/controls/section-heading";
import { subjectColorVar } from "@/shell/controls/subject-colors";
import { gregorianToShamsiDayMonth } from "@/store/rules/dates";
import { toPersianDigits } from "@/store/rules/digits";
import { ColorMark } from "./color-mark";
import { ProgressStatusBadge } from "./progress-status-badge";
import type { SubjectTeachingStatus } from "./schedule-page-data";

/** How far each subject of the timetable has come against the teaching plan. */
export function TeachingStatusList({ items }: { items: readonly SubjectTeachingStatus[] }) {
  return (
    <section className="grid gap-2 lg:col-span-full">
      <SectionHeading
        end={
          <Link
            href={linkTo("/reports/teaching")}
            className={cn(buttonClass({ variant: "text" }), "text-sm")}
          >
            گزارش کامل
          </Link>
        }
      >
        {"وضعیت  درس‌ها به بودجه‌بندی"}
      </SectionHeading>
      <ul className="card rows [--rule-start:32px]">
        {items.map((item) => (
          <ListRow
            key={item.subjectId}
            mark={<ColorMark color={subjectColorVar(item.subjectColor)} className="h-6.5" />}
            title={item.subjectName}
            detail={progressText(item)}
            end={
              item.status ? (
                <ProgressStatusBadge status={item.status} />
              ) : (
                <span className="text-muted-foreground">—</span>
              )
            }
          />
        ))}
      </ul>
    </section>
  );
}

function progressText({ completedTopics, targetTopics, lastTeachingDate }: SubjectTeachingStatus): string {
  if (completedTopics === null) return "هنوز ثبت نشده";
  const target = targetTopics ? ` از ${targetTopics}` : "";
  const lastDay = lastTeachingDate ? ` — ${gregorianToShamsiDayMonth(lastTeachingDate)}` : "";
  return toPersianDigits(`${completedTopics}${target} مبحث${lastDay}`);
}
