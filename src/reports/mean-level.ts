import type { PerformanceLevel } from "@/store/core/records";

const LEVEL_VALUES: Readonly<Record<PerformanceLevel, number>> = {
  needsEffort: 1,
  acceptable: 2,
  good: 3,
  veryGood: 4,
};

/** From 1, all need effort, to 4, all very good. */
export function levelMean(levels: readonly PerformanceLevel[]): number | undefined {
  if (!levels.length) return undefined;
  return levels.reduce((sum, level) => sum + LEVEL_VALUES[level], 0) / levels.length;
}

/** Halfway between two levels it is the better one. */
export function levelOfMean(mean: number): PerformanceLevel {
  if (mean >= 3.5) return "veryGood";
  if (mean >= 2.5) return "good";
  return mean >= 1.5 ? "acceptable" : "needsEffort";
}

export function meanLevel(levels: readonly PerformanceLevel[]): PerformanceLevel | undefined {
  const mean = levelMean(levels);
  return mean === undefined ? undefined : levelOfMean(mean);
}
