import type { GradingScale } from "@/store/core/records";
import { formatScore, scoreOf } from "@/store/rules/scores";

/** A stored score counts only while the class is marked out of 20. */
export function shownScore(row: { score?: number }, scale: GradingScale): string | undefined {
  const score = scale === "numeric20" ? scoreOf(row) : undefined;
  return score === undefined ? undefined : formatScore(score);
}
