import type { PerformanceLevel } from "@/store/core/records";

export interface PerformanceLevelOption {
  value: PerformanceLevel;
  label: string;
  shortLabel: string;
  /** The chip while its level is chosen. */
  className: string;
  unselectedClass: string;
  textClass: string;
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
  },
  acceptable: {
    value: "acceptable",
    label: "قابل قبول",
    shortLabel: "قابل قبول",
    className: "border-warning-mark bg-warning-tint text-warning-foreground",
    unselectedClass: UNSELECTED,
    textClass: "text-warning-foreground",
  },
  good: {
    value: "good",
    label: "خوب",
    shortLabel: "خوب",
    className: "border-info bg-info-tint text-info-foreground",
    unselectedClass: UNSELECTED,
    textClass: "text-info-foreground",
  },
  veryGood: {
    value: "veryGood",
    label: "خیلی خوب",
    shortLabel: "خیلی خوب",
    className: "border-success bg-success-tint text-success-foreground",
    unselectedClass: UNSELECTED,
    textClass: "text-success-foreground",
  },
};

/** In the order in which every picker shows them. */
export const PERFORMANCE_LEVEL_OPTIONS: readonly PerformanceLevelOption[] = [
  LEVEL_MAP.needsEffort,
  LEVEL_MAP.acceptable,
  LEVEL_MAP.good,
  LEVEL_MAP.veryGood,
];

/** A text that names no level comes back as it is. */
export function getPerformanceLabel(level: string): string {
  return PERFORMANCE_LEVEL_OPTIONS.find(({ value }) => value === level)?.label ?? level;
}
