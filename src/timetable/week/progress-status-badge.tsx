import { cn } from "@/shell/controls/cn";
import type { TeachingProgress } from "@/store/core/records";

const STATUSES = {
  ahead: { label: "جلوتر از برنامه", tone: "badge-success" },
  onTrack: { label: "مطابق برنامه", tone: "badge-info" },
  behind: { label: "عقب‌تر از برنامه", tone: "badge-warning" },
};

interface ProgressStatusBadgeProps {
  status: TeachingProgress["status"];
  size?: "sm" | "md";
}

/** How the teaching of a subject stands against the plan. There is none for a status that only a newer version knows. */
export function ProgressStatusBadge({ status, size = "sm" }: ProgressStatusBadgeProps) {
  if (!(status in STATUSES)) return null;
  const { label, tone } = STATUSES[status];
  return <span className={cn("badge", tone, size !== "sm" && "min-h-7 px-3 text-sm")}>{label}</span>;
}
