import type { AttendanceSummary } from "@/roster/attendance-service";
import { cn } from "@/shell/controls/cn";
import { toPersianDigits } from "@/store/rules/digits";

const CELLS = [
  { count: "total", label: "کل", tone: "" },
  { count: "present", label: "حاضر", tone: "text-success-foreground" },
  { count: "absent", label: "غایب", tone: "text-destructive-foreground" },
  { count: "late", label: "تأخیر", tone: "text-warning-foreground" },
] as const;

/** How many students there are of each status, and in all unless `total` is left out. */
export function AttendanceCounts({
  summary,
}: {
  summary: Omit<AttendanceSummary, "total"> & { total?: number };
}) {
  return (
    <dl className="grid auto-cols-fr grid-flow-col">
      {CELLS.map(({ count, label, tone }) => {
        const value = summary[count];
        return (
          value !== undefined && (
            <div
              key={count}
              className="flex flex-row-reverse flex-wrap items-baseline justify-center gap-x-1.5 px-1 not-first:border-line not-first:border-s"
            >
              <dt className="text-muted-foreground text-xs">{label}</dt>
              <dd className={cn("font-extrabold text-xl", value > 0 && tone)}>{toPersianDigits(value)}</dd>
            </div>
          )
        );
      })}
    </dl>
  );
}
