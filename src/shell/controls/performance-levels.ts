import type { PerformanceLevel } from "@/store/core/records";

export interface PerformanceLevelOption {
  value: PerformanceLevel;
  label: string;
  shortLabel: string;
  /** The chip while its level is chosen. */
  className: string;
  unselectedClass: string;
  textClass: string;
  /** Goes with the class `badge`. */
  badgeClass: string;
  /** The fill of a bar or a part of one. */
  barClass: string;
}

const UNSELECTED = "border-control-line bg-muted text-muted-foreground";

export const LEVEL_MAP: Readonly<Record<PerformanceLevel, PerformanceLevelOption>> = {
  needsEffort: {
    value: "needsEffort",
    label: "نیاز به تلاش بیشتر",
    shortLabel: "تلاش",
    className: "border-destructive bg-destructive-tint text-destructive-foreground",
    unselectedClass: UNSELECTED,
    textClass: "text-destructive-foreground",
    badgeClass: "badge-destructive",
    barClass: "bg-destructive",
  },
  acceptable: {
    value: "acceptable",
    label: "قابل قبول",
    shortLabel: "قابل قبول",
    className: "border-warning-mark bg-warning-tint text-warning-foreground",
    unselectedClass: UNSELECTED,
    textClass: "text-warning-foreground",
    badgeClass: "badge-warning",
    barClass: "bg-warning-mark",
  },
  good: {
    value: "good",
    label: "خوب",
    shortLabel: "خوب",
    className: "border-info bg-info-tint text-info-foreground",
    unselectedClass: UNSELECTED,
    textClass: "text-info-foreground",
    badgeClass: "badge-info",
    barClass: "bg-info",
  },
  veryGood: {
    value: "veryGood",
    label: "خیلی خوب",
    shortLabel: "خیلی خوب",
    className: "border-success bg-success-tint text-success-foreground",
    unselectedClass: UNSELECTED,
    textClass: "text-success-foreground",
    badgeClass: "badge-success",
    barClass: "bg-success",
  },
};

/** In the order in which every picker shows them. */
export const PERFORMANCE_LEVEL_OPTIONS: readonly PerformanceLevelOption[] = [
  LEVEL_MAP.needsEffort,
  LEVEL_MAP.acceptable,
  LEVEL_MAP.good,
  LEVEL_MAP.veryGood,
];

/** The best first: the order of reports and charts. */
export const LEVELS: readonly PerformanceLevel[] = ["veryGood", "good", "acceptable", "needsEffort"];

/** Undefined for a stored text that names no level. */
export function findLevel(level: string): PerformanceLevelOption | undefined {
  return PERFORMANCE_LEVEL_OPTIONS.find(({ value }) => value === level);
}

/** A text that names no level comes back as it is. */
export function getPerformanceLabel(level: string): string {
  return findLevel(level)?.label ?? level;
}
