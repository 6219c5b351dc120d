import type { ReactNode } from "react";
import { cn } from "@/shell/controls/cn";
import { toPersianDigits } from "@/store/rules/digits";
import type { BehaviorReportRow } from "./behavior-report";

type Counts = Pick<BehaviorReportRow, "positiveCount" | "negativeCount" | "noteCount">;

/** What was recorded of a student's behaviour, at the end of her row. */
export function BehaviorBadges({ positiveCount, negativeCount, noteCount }: Counts) {
  if (positiveCount + negativeCount + noteCount === 0) {
    return <span className="text-muted-foreground text-xs">ثبتی نشده</span>;
  }
  return (
    <span className="flex flex-wrap justify-end gap-1">
      {positiveCount > 0 && <Badge className="badge-success">+{toPersianDigits(positiveCount)}</Badge>}
      {negativeCount > 0 && <Badge className="badge-destructive">-{toPersianDigits(negativeCount)}</Badge>}
      {noteCount > 0 && <span className="badge">{toPersianDigits(noteCount)} یادداشت</span>}
    </span>
  );
}

function Badge({ className, children }: { className: string; children: ReactNode }) {
  return (
    <bdi dir="ltr" className={cn("badge", className)}>
      {children}
    </bdi>
  );
}
