import type { GradingScale } from "@/store/core/records";

/** The name of the report on each student in each subject, on paper and on every way to its page. */
export function reportCardTitle(scale: GradingScale): string {
  return scale === "numeric20" ? "کارنامه" : "کارنامه توصیفی";
}

export function reportCardDescription(scale: GradingScale): string {
  return scale === "numeric20"
    ? "میانگین و کمینه‌ی نمره‌ی هر دانش‌آموز در هر درس"
    : "توصیف هر دانش‌آموز در هر درس";
}
