import { cn } from "@/shell/controls/cn";
import type { HomeworkLevel } from "@/store/core/records";
import { type HomeworkLevelMeta, LEVEL_META } from "@/store/rules/homework-levels";

const TONES: Readonly<Record<HomeworkLevelMeta["badgeTone"], string>> = {
  neutral: "",
  warning: "badge-warning",
  violet: "cat-grape",
  success: "badge-success",
};

export function HomeworkLevelBadge({ level }: { level: HomeworkLevel }) {
  const { label, badgeTone } = LEVEL_META[level];
  return <span className={cn("badge", TONES[badgeTone])}>{label}</span>;
}
