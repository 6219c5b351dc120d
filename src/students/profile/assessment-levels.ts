import type { GradingScale } from "@/store/core/records";
import { PERFORMANCE_LEVEL_OPTIONS, type PerformanceLevelOption } from "@/store/rules/performance-levels";
import { formatScore, scoreOf } from "@/store/rules/scores";

/** Undefined for a stored text that names no level. */
export function findLevel(level: string): PerformanceLevelOption | undefined {
  return PERFORMANCE_LEVEL_OPTIONS.find(({ value }) => value === level);
}

/** A stored score counts only while the class is marked out of 20. */
export function shownScore(row: { score?: number }, scale: GradingScale): string | undefined {
  const score = scale === "numeric20" ? scoreOf(row) : undefined;
  return score === undefined ? undefined : formatScore(score);
}
