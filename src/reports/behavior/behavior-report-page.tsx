import { Users } from "lucide-react";
import { Link } from "wouter";
import { BehaviorBadges } from "@/roster/behavior-badges";
import { StudentAvatar } from "@/roster/student-avatar";
import { useBehaviorReport } from "@/roster/use-behavior-report";
import { linkTo } from "@/shell/addresses";
import { EmptyState, emptyStateActionClass } from "@/shell/controls/empty-state";
import { ErrorBanner } from "@/shell/controls/error-banner";
import { ListRow } from "@/shell/controls/list-row";
import { PageHeader } from "@/shell/controls/page-header";
import { formatDateShort } from "@/store/rules/dates";

/** Whoever has the most negative points stands first. */
export function BehaviorReportPage() {
  const { items, isLoading, error } = useBehaviorReport();
  return (
    <div className="page">
      <PageHeader title="عملکرد رفتاری" showBack />
      {error && <ErrorBanner>{error}</ErrorBanner>}
      {isLoading && [1, 2, 3, 4, 5, 6].map((row) => <div key={row} className="skeleton h-15" />)}
      {!isLoading && !error && items.length === 0 && (
        <EmptyState
          icon={Users}
          tone="grape"
          title="هنوز رفتاری ثبت نشده"
          description="با «ثبت رفتار» در خانه شروع کن؛ خلاصه‌ی هر دانش‌آموز اینجا جمع می‌شود"
        >
          <Link href={linkTo("/home")} className={emptyStateActionClass}>
            رفتن به خانه
          </Link>
        </EmptyState>
      )}
      {items.length > 0 && (
        <div className="card overflow-clip">
          <ol className="rows row-columns [--rule-start:56px]">
            {items.map((item, place) => (
              <ListRow
                key={item.studentId}
                href={linkTo("/student", { id: item.studentId })}
                mark={<StudentAvatar size="sm" displayNumber={String(place + 1)} />}
                title={item.studentName}
                detail={item.lastEventDate && `آخرین رویداد: ${formatDateShort(item.lastEventDate)}`}
                end={<BehaviorBadges {...item} />}
              />
            ))}
          </ol>
        </div>
      )}
    </div>
  );
}
