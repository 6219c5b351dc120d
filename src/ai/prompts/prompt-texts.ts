import { getPerformanceLabel, LEVELS } from "@/shell/controls/performance-levels";
import type { PerformanceLevel } from "@/store/core/records";
import { toPersianDigits } from "@/store/rules/digits";
import { toPersianLetters } from "@/store/rules/persian-letters";
import { formatScore, scoreStats } from "@/store/rules/scores";

/** How many items of a list go into a prompt. */
export const HIGHLIGHT_K = {
  monthlyBehavior: 5,
  monthlyNotes: 3,
  monthlyExams: 3,
  subjectExams: 3,
  briefingLessons: 8,
} as const;

/** Where one item of each sort is cut. */
export const ITEM_MAX_CHARS = {
  name: 40,
  title: 60,
  topic: 140,
  objective: 160,
  objectives: 300,
  homeworkTitle: 200,
  note: 200,
  levels: 120,
} as const;

/** For the class's figures in the prompt about the teacher's month. */
export const TEACHER_MONTH_DATA_BUDGET = 4000;

/** Stands among the rules of every prompt. */
export const NO_FABRICATION_RULES =
  "قاعده‌ی مهم: فقط از داده‌ای که در همین دستور آمده استفاده کن. هیچ نام، عدد، رویداد یا دانش‌آموزی نساز و چیزی به داده اضافه نکن. اگر برای بخشی داده‌ای نبود، همان بخش را ننویس یا بگو داده‌ای ثبت نشده.";

/** On one line and at most `max` UTF-16 units long, cut between two words where that doesn't cost half of it. */
export function clipAtWord(text: string, max: number): string {
  const line = onOneLine(text);
  if (line.length <= max) return line;
  // Half an emoji at the end makes some providers refuse the whole prompt.
  const piece = line.slice(0, Math.max(1, max - 1)).replace(/[\ud800-\udbff]$/, "");
  const lastBlank = piece.lastIndexOf(" ");
  const kept = lastBlank > piece.length / 2 ? piece.slice(0, lastBlank) : piece;
  return `${kept.replace(/[\s،,.؛:]+$/, "")}…`;
}

interface DistinctText {
  /** As it was written first. */
  text: string;
  count: number;
  /** Where in the list it stands last. */
  last: number;
}

/** Texts that differ only in the keyboard, a joiner or the mark at their end count as one. Empty ones don't count. */
export function countDistinct(texts: readonly string[]): DistinctText[] {
  const groups = new Map<string, DistinctText>();
  for (const [last, written] of texts.entries()) {
    const text = onOneLine(written);
    if (!text) continue;
    const key = comparable(text);
    const group = groups.get(key);
    groups.set(key, group ? { ...group, count: group.count + 1, last } : { text, count: 1, last });
  }
  return [...groups.values()];
}

export function dedupe(texts: readonly string[]): string[] {
  return countDistinct(texts).map(({ text }) => text);
}

/** کمک به دوستان (۳ بار) */
export function withCount({ text, count }: Pick<DistinctText, "text" | "count">): string {
  return count > 1 ? `${text} (${toPersianDigits(count)} بار)` : text;
}

/** ۲ خیلی خوب، ۱ قابل قبول */
export function levelCounts(levels: readonly PerformanceLevel[]): string {
  return LEVELS.map((level) => ({ level, count: levels.filter((each) => each === level).length }))
    .filter(({ count }) => count)
    .map(({ level, count }) => `${toPersianDigits(count)} ${getPerformanceLabel(level)}`)
    .join("، ");
}

/** The scores out of 20 where there are any, at the same positions as the levels; for the rest the levels. */
export function markSummary(
  levels: readonly PerformanceLevel[],
  scores: readonly (number | null | undefined)[] = [],
): string {
  const stats = scoreStats(scores.filter((score) => score != null));
  if (!stats) return levelCounts(levels);
  const summary = `میانگین ${formatScore(stats.average)} از ۲۰، کمینه ${formatScore(stats.min)}`;
  const unscored = levelCounts(levels.filter((_, index) => scores[index] == null));
  return unscored ? `${summary}؛ بی نمره: ${unscored}` : summary;
}

function onOneLine(text: string): string {
  return text.replace(/\s+/g, " ").trim();
}

function comparable(text: string): string {
  return toPersianLetters(text)
    .replace(/\u200c/g, " ")
    .replace(/[.!؟?،,؛;]+$/, "")
    .trim();
}
