import type { LessonContent } from "@/store/core/records";
import { toPersianDigits } from "@/store/rules/digits";

export interface Chapter {
  number: number;
  topics: LessonContent[];
}

/** Ascending; inside a chapter the topics keep their order. */
export function groupByChapter(topics: readonly LessonContent[]): Chapter[] {
  const chapters = new Map<number, LessonContent[]>();
  for (const topic of topics) {
    const number = chapterOf(topic);
    const known = chapters.get(number);
    if (known) known.push(topic);
    else chapters.set(number, [topic]);
  }
  return Array.from(chapters, ([number, topics]) => ({ number, topics })).sort((a, b) => a.number - b.number);
}

/** Early rows have no chapter. */
export function chapterOf({ chapterNumber }: Partial<Pick<LessonContent, "chapterNumber">>): number {
  return chapterNumber ?? 0;
}

/** The chapter that the books don't count is the repetition of last year. */
export function chapterName(number: number): string {
  return number === 0 ? "مرور" : `فصل ${toPersianDigits(number)}`;
}
