import { subjectColorVar } from "@/shell/controls/subject-colors";
import { gregorianToShamsiDayMonth } from "@/store/rules/dates";
import { toPersianDigits } from "@/store/rules/digits";
import { ColorMark } from "./color-mark";
import { ProgressStatusBadge } from "./progress-status-badge";
import type { SubjectTeachingStatus } from "./schedule-page-data";

/** How far each subject of the timetable has come against the teaching plan. */
export function TeachingStatusList({ items }: { items: readonly SubjectTeachingStatus[] }) {
  return (
    <section className="grid gap-2 lg:col-span-3">
      <h2 className="mt-2 px-1 font-bold text-lg">{"وضعیت  درس‌ها به بودجه‌بندی"}</h2>
      <ul className="card rows [--rule-start:28px]">
        {items.map((item) => (
          <TeachingStatusCard key={item.subjectId} item={item} />
        ))}
      </ul>
    </section>
  );
}

function TeachingStatusCard({ item }: { item: SubjectTeachingStatus }) {
  return (
    <li className="flex min-h-16 items-center gap-2.5 py-2 ps-3.5 pe-4">
      <ColorMark color={subjectColorVar(item.subjectColor)} className="h-6.5" />
      <div className="min-w-0 flex-1">
        <p className="font-semibold">{item.subjectName}</p>
        <p className="text-muted-foreground text-sm">{progressText(item)}</p>
      </div>
      {item.status ? (
        <ProgressStatusBadge status={item.status} />
      ) : (
        <span className="text-muted-foreground">—</span>
      )}
    </li>
  );
}

function progressText({ completedTopics, targetTopics, lastTeachingDate }: SubjectTeachingStatus): string {
  if (completedTopics === null) return "هنوز ثبت نشده";
  const target = targetTopics ? ` از ${targetTopics}` : "";
  const lastDay = lastTeachingDate ? ` — ${gregorianToShamsiDayMonth(lastTeachingDate)}` : "";
  return toPersianDigits(`${completedTopics}${target} مبحث${lastDay}`);
}
