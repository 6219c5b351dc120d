import { chapterOf } from "@/content/lesson-bank/chapters";
import { filterValidMediaRefs } from "@/content/model/media-refs";
import type { LessonContent, LessonMedia, MediaRef } from "@/store/core/records";
import { compareLessonSequence } from "@/store/rules/lesson-sequence";
import { type ExamQuestionGroup, questionGroupsOf } from "./question-text";

export interface ChapterExamMedia {
  paperExamFiles: MediaRef[];
  interactiveExams: MediaRef[];
}

/** What a chapter offers for an exam. */
export interface ChapterBankData extends ChapterExamMedia {
  grade: number;
  subjectId: string;
  subjectName: string;
  chapterNumber: number;
  examQuestionGroups: ExamQuestionGroup[];
}

export function chapterBankData(
  contents: readonly LessonContent[],
  chapter: Pick<ChapterBankData, "grade" | "subjectId" | "subjectName" | "chapterNumber">,
): ChapterBankData {
  const { chapterNumber } = chapter;
  return {
    ...chapter,
    examQuestionGroups: topicsOf(contents, chapterNumber).flatMap(questionGroupsOf),
    ...collectChapterExamMedia(contents, chapterNumber),
  };
}

/** Each file once, where it comes first. */
export function collectChapterExamMedia(
  contents: readonly LessonContent[],
  chapterNumber: number,
): ChapterExamMedia {
  const topics = topicsOf(contents, chapterNumber);
  const collect = (list: keyof LessonMedia) => {
    const refs = new Map<string, MediaRef>();
    for (const ref of topics.flatMap(({ media }) => filterValidMediaRefs(media?.[list]))) {
      if (!refs.has(ref.assetId)) refs.set(ref.assetId, ref);
    }
    return [...refs.values()];
  };
  return { paperExamFiles: collect("examFile"), interactiveExams: collect("interactiveExam") };
}

/** Ascending. */
export function chapterNumbersOf(contents: readonly Pick<LessonContent, "chapterNumber">[]): number[] {
  return [...new Set(contents.map(chapterOf))].sort((a, b) => a - b);
}

function topicsOf(contents: readonly LessonContent[], chapterNumber: number): LessonContent[] {
  return contents.filter((content) => chapterOf(content) === chapterNumber).sort(compareLessonSequence);
}
