import type { AttendanceSummary } from "@/roster/attendance-service";
import { Figures } from "@/shell/controls/figures";

const STATUSES = [
  { count: "total", label: "کل", tone: undefined },
  { count: "present", label: "حاضر", tone: "success" },
  { count: "absent", label: "غایب", tone: "destructive" },
  { count: "late", label: "تأخیر", tone: "warning" },
] as const;

/** How many students there are of each status, and in all unless `total` is left out. */
export function AttendanceCounts({
  summary,
}: {
  summary: Omit<AttendanceSummary, "total"> & { total?: number };
}) {
  const figures = STATUSES.flatMap(({ count, label, tone }) => {
    const value = summary[count];
    return value === undefined ? [] : { label, value, tone: value > 0 ? tone : undefined };
  });
  return <Figures look="inline" figures={figures} className="@container" />;
}
