import { browserStorage } from "@/platform/storage";
import type { JalaliMonthKey } from "@/store/rules/jalali-months";
import { isRecord } from "@/store/rules/untrusted";

/** The model's words on a month. */
export interface TeacherMonthSummary {
  strengths: string[];
  suggestions: string[];
  /** May be empty. */
  closing: string;
}

export interface StoredMonthSummary {
  result: TeacherMonthSummary;
  /** The last day whose records it knew. */
  through: string;
}

export function monthSummaryCacheKey(classroomId: string, month: JalaliMonthKey): string {
  return `dorvik-tm1-ai:${classroomId}:${month}`;
}

export function readMonthSummaryCache(classroomId: string, month: JalaliMonthKey): StoredMonthSummary | null {
  const stored = browserStorage.readJson(monthSummaryCacheKey(classroomId, month));
  if (!isRecord(stored) || !isText(stored.through) || !isRecord(stored.result)) return null;
  const { through, result } = stored;
  const { strengths, suggestions, closing } = result;
  if (!Array.isArray(strengths) || !Array.isArray(suggestions)) return null;
  return {
    through,
    result: {
      strengths: strengths.filter(isText),
      suggestions: suggestions.filter(isText),
      closing: isText(closing) ? closing : "",
    },
  };
}

export function writeMonthSummaryCache(
  classroomId: string,
  month: JalaliMonthKey,
  summary: StoredMonthSummary,
): void {
  browserStorage.writeJson(monthSummaryCacheKey(classroomId, month), summary);
}

function isText(value: unknown): value is string {
  return typeof value === "string";
}
