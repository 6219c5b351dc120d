import type { LessonContent } from "@/store/core/records";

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
