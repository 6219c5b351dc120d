import type { Classroom, GradingScale, PerformanceLevel, Teacher } from "@/store/core/records";
import { toLatinDigits, toPersianDigits } from "./digits";
import { isSecondaryGrade } from "./grades";

const MAX_SCORE = 20;
const SCORE_STEP = 0.25;

/** From the highest down: the first band that a score reaches gives its level. */
export const SCORE_BANDS: readonly { level: PerformanceLevel; min: number }[] = [
  { level: "veryGood", min: 17 },
  { level: "good", min: 14 },
  { level: "acceptable", min: 10 },
  { level: "needsEffort", min: 0 },
];

export const SCORE_BINS: readonly { from: number; to: number; level: PerformanceLevel }[] = [
  { from: 0, to: 9.75, level: "needsEffort" },
  { from: 10, to: 11.75, level: "acceptable" },
  { from: 12, to: 13.75, level: "acceptable" },
  { from: 14, to: 16.75, level: "good" },
  { from: 17, to: 18.75, level: "veryGood" },
  { from: 19, to: 20, level: "veryGood" },
];

type ScoreParseReason = "empty" | "format" | "range" | "step";
type ParsedScore = { ok: true; value: number } | { ok: false; reason: ScoreParseReason };

export const SCORE_PARSE_MESSAGE: Readonly<Record<ScoreParseReason, string>> = {
  empty: "",
  format: "فقط عدد بنویس، مثل ۱۸ یا ۱۵٫۵",
  range: "نمره از ۰ تا ۲۰ است",
  step: "گام نمره ۰٫۲۵ است (مثل ۱۵٫۲۵ یا ۱۵٫۷۵)",
};

export interface ScoreStats {
  count: number;
  average: number;
  min: number;
  max: number;
}

export function bandLevel(score: number): PerformanceLevel {
  return SCORE_BANDS.find((band) => score >= band.min)?.level ?? "needsEffort";
}

export function levelForScore(score: number): PerformanceLevel {
  if (!isValidScore(score)) throw new Error(`نمره‌ی نامعتبر: ${score}`);
  return bandLevel(score);
}

/** Guards every write of an exam result or a class question: a level without a score is fine, a pair that disagrees is not. */
export function assertScoreMatchesLevel(score: number | null | undefined, level: PerformanceLevel): void {
  if (score === undefined) return;
  if (!isValidScore(score)) throw new Error(`نمره باید ۰ تا ۲۰ با گام ۰٫۲۵ باشد: ${score}`);
  const expected = bandLevel(score);
  if (expected !== level) throw new Error(`سطح ${level} با نمره‌ی ${score} نمی‌خواند (باید ${expected})`);
}

export function parseScore(text: string): ParsedScore {
  const typed = toLatinDigits(text.trim()).replace(/[٫/]/g, ".");
  if (!typed) return { ok: false, reason: "empty" };
  if (!/^\d{1,2}(\.\d{0,2})?$/.test(typed)) return { ok: false, reason: "format" };
  const value = Number(typed);
  if (value > MAX_SCORE) return { ok: false, reason: "range" };
  return isValidScore(value) ? { ok: true, value } : { ok: false, reason: "step" };
}

export function formatScore(score: number): string {
  return toPersianDigits(roundToHundredths(score)).replace(".", "٫");
}

export function formatScoreStats({ average, min, max }: Omit<ScoreStats, "count">): string {
  return `میانگین ${formatScore(average)}، کمینه ${formatScore(min)}، بیشینه ${formatScore(max)}`;
}

export function scoreOf(row: { score?: number | null } | null | undefined): number | undefined {
  return isValidScore(row?.score) ? row.score : undefined;
}

export function scoreStats(scores: readonly number[]): ScoreStats | null {
  if (!scores.length) return null;
  // Whole hundredths: as a fraction, a mean that ends in half a hundredth may lie just below it.
  const hundredths = scores.reduce((sum, score) => sum + Math.round(score * 100), 0);
  return {
    count: scores.length,
    average: Math.floor(hundredths / scores.length + 0.5) / 100,
    min: Math.min(...scores),
    max: Math.max(...scores),
  };
}

/** One count for each of `SCORE_BINS`. */
export function scoreHistogram(scores: readonly number[]): number[] {
  return SCORE_BINS.map(({ from, to }) => scores.filter((score) => from <= score && score <= to).length);
}

export function scoreBinLabel(index: number): string {
  const bin = SCORE_BINS[index];
  return bin ? `${formatScore(bin.from)} تا ${formatScore(bin.to)}` : "";
}

/** Secondary classes are always marked out of 20; below them the teacher chooses. */
export function gradingScaleFor(
  classroom: Pick<Classroom, "grade"> | null | undefined,
  teacher: Pick<Teacher, "gradingScale"> | null | undefined,
): GradingScale {
  if (isSecondaryGrade(classroom?.grade)) return "numeric20";
  return teacher?.gradingScale ?? "descriptive4";
}

function isValidScore(value: unknown): value is number {
  return (
    typeof value === "number" && value >= 0 && value <= MAX_SCORE && Number.isInteger(value / SCORE_STEP)
  );
}

function roundToHundredths(value: number): number {
  return Math.floor(value * 100 + 0.5) / 100;
}
