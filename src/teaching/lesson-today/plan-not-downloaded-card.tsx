import { Download } from "lucide-react";
import { EmptyState } from "@/shell/controls/empty-state";

/** Stands in the place of a lesson plan. The topic can be recorded without it. */
export function PlanNotDownloadedCard() {
  return (
    <EmptyState
      compact
      icon={Download}
      title="طرح درس این مبحث هنوز دانلود نشده"
      description="ثبت تدریس بدون آن هم ممکن است"
    />
  );
}
