import { cn } from "@/shell/controls/cn";
import { findLevel } from "@/shell/controls/performance-levels";

interface LevelBadgeProps {
  level: string;
  /** Shown in place of the level's name. */
  score?: string;
}

export function LevelBadge({ level, score }: LevelBadgeProps) {
  const option = findLevel(level);
  return option && <span className={cn("badge mx-1", option.badgeClass)}>{score ?? option.shortLabel}</span>;
}
