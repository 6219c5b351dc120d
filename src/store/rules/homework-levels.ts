import type { HomeworkLevel } from "@/store/core/records";

export interface HomeworkLevelMeta {
  label: string;
  description: string;
  /** Of the selected chip in a picker. */
  chipTone: "primary" | "warning" | "violet" | "success";
  badgeTone: "neutral" | "warning" | "violet" | "success";
}

export const LEVEL_ORDER: readonly HomeworkLevel[] = ["general", "challenging", "creative", "group"];

export const LEVEL_META: Record<HomeworkLevel, HomeworkLevelMeta> = {
  general: { label: "عمومی", description: "برای کل کلاس", chipTone: "primary", badgeTone: "neutral" },
  challenging: {
    label: "چالشی",
    description: "یک پله سخت‌تر",
    chipTone: "warning",
    badgeTone: "warning",
  },
  creative: { label: "خلاقانه", description: "بدون پاسخ یکتا", chipTone: "violet", badgeTone: "violet" },
  group: { label: "گروهی", description: "با یک نفر دیگر", chipTone: "success", badgeTone: "success" },
};
