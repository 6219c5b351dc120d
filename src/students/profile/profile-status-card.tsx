import type { AttendanceSummary } from "@/roster/attendance-service";
import { cn } from "@/shell/controls/cn";
import { toPersianDigits } from "@/store/rules/digits";
import { relativeDayLabel } from "./relative-day-label";
import type { TimelineFilter } from "./timeline-events";

interface ProfileStatusCardProps {
  attendance: AttendanceSummary;
  positiveCount: number;
  negativeCount: number;
  lastAssessedDate: string | undefined;
  today: string;
  /** A press on a figure shows the records behind it. */
  onSelect: (filter: TimelineFilter) => void;
}

/** The student's year in three figures. */
export function ProfileStatusCard(props: ProfileStatusCardProps) {
  const { attendance, positiveCount, negativeCount, lastAssessedDate, today, onSelect } = props;
  const assessment = lastAssessedDate && `${relativeDayLabel(lastAssessedDate, today)} ارزیابی‌شده`;
  return (
    <section className="card overflow-hidden pt-3 pb-1.5">
      <h2 className="px-4 font-semibold text-sm">وضعیت</h2>
      <div className="cells">
        <StatusCell label="حضور" value={attendanceText(attendance)} onClick={() => onSelect("attendance")} />
        <StatusCell
          label="رفتار"
          {...behaviorText(positiveCount, negativeCount)}
          onClick={() => onSelect("behavior")}
        />
        <StatusCell
          label="ارزیابی"
          value={assessment ?? "بدون ارزیابی"}
          className={cn(!assessment && "text-warning-foreground")}
          onClick={() => onSelect("assessment")}
        />
      </div>
    </section>
  );
}

interface StatusCellProps {
  label: string;
  /** Stands before the value, its minus sign at the left. */
  figure?: string;
  value?: string;
  /** Each half stays on one line. */
  more?: readonly [string, string];
  className?: string;
  onClick: () => void;
}

function StatusCell({ label, figure = "", value = "", more, className, onClick }: StatusCellProps) {
  return (
    <button
      type="button"
      aria-label={`${label}: ${figure}${value} ${more?.join(" ") ?? ""}`.trim()}
      onClick={onClick}
      className="grid min-h-19 content-start gap-0.5 px-3 py-2 text-start -outline-offset-3 first:ps-4 active:bg-muted"
    >
      <span className="text-muted-foreground text-xs">{label}</span>
      <span className={cn("text-balance font-bold text-sm", className)}>
        {figure && <bdi dir="ltr">{figure}</bdi>}
        {value}
      </span>
      {more && (
        <span className="font-medium text-2xs text-muted-foreground *:whitespace-nowrap">
          <span>{more[0]}</span> <span>{more[1]}</span>
        </span>
      )}
    </button>
  );
}

export function attendanceText({ absent, late }: Pick<AttendanceSummary, "absent" | "late">): string {
  const parts = [
    absent > 0 && `${toPersianDigits(absent)} غیبت`,
    late > 0 && `${toPersianDigits(late)} تأخیر`,
  ];
  return parts.filter(Boolean).join(" و ") || "منظم";
}

/** The net figure with how it came about; nothing without a point. */
function behaviorText(positive: number, negative: number) {
  if (positive === 0 && negative === 0) return {};
  const net = positive - negative;
  return {
    figure: toPersianDigits(net),
    value: net > 0 ? "+" : " امتیاز",
    more: [toPersianDigits(`(${positive} مثبت ·`), toPersianDigits(`${negative} منفی)`)] as const,
  };
}
