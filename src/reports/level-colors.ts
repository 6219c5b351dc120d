import type { PerformanceLevel } from "@/store/core/records";

/** Goes with the class `badge`. */
export const LEVEL_BADGE_CLASS: Readonly<Record<PerformanceLevel, string>> = {
  veryGood: "badge-success",
  good: "badge-info",
  acceptable: "badge-warning",
  needsEffort: "badge-destructive",
};

/** The fill of a bar or a part of one. */
export const LEVEL_BAR_CLASS: Readonly<Record<PerformanceLevel, string>> = {
  veryGood: "bg-success",
  good: "bg-info",
  acceptable: "bg-warning-mark",
  needsEffort: "bg-destructive",
};
