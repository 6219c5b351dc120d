import { useState } from "react";
import { questionGroupsOf } from "@/content/content-bank/question-text";
import { groupByChapter } from "@/content/lesson-bank/chapters";
import { useLiveQuery } from "@/shell/use-live-query";
import type { LessonContent } from "@/store/core/records";
import { repositories } from "@/store/repositories/repositories";

interface ReferenceChapter {
  chapterNumber: number;
  topics: Pick<LessonContent, "id" | "topic" | "examSampleQuestions">[];
}

async function readChapters(
  grade: number | undefined,
  subjectId: string | undefined,
): Promise<ReferenceChapter[] | undefined> {
  if (grade === undefined || !subjectId) return;
  const contents = await repositories.lessonContent.getByGradeSubject(grade, subjectId);
  return groupByChapter(contents).map(({ number, topics }) => ({
    chapterNumber: number,
    topics: topics.map(({ id, topic, examSampleQuestions }) => ({ id, topic, examSampleQuestions })),
  }));
}

const NOTHING: ReadonlySet<string> = new Set();

/** The topics of a subject, of which the teacher chooses those whose sample questions she wants to see. */
export function useReferenceQuestions(grade: number | undefined, subjectId: string | undefined) {
  const { data, isLoading, error } = useLiveQuery(readChapters, [grade, subjectId], {
    errorMessage: "خطا در بارگذاری",
  });
  const source = `${grade} ${subjectId}`;
  const [choice, setChoice] = useState({ source, ids: NOTHING });
  if (choice.source !== source) setChoice({ source, ids: NOTHING });

  const chapters = data ?? [];
  const { ids } = choice;
  const choose = (next: ReadonlySet<string>) => setChoice({ source, ids: next });
  const isChapterFullySelected = ({ topics }: ReferenceChapter) =>
    topics.length > 0 && topics.every(({ id }) => ids.has(id));

  return {
    chapters,
    isLoading,
    error,
    selectedTopicIds: ids,
    toggleTopic(id: string) {
      choose(ids.has(id) ? new Set([...ids].filter((chosen) => chosen !== id)) : new Set([...ids, id]));
    },
    toggleChapter(chapter: ReferenceChapter) {
      const own = chapter.topics.map(({ id }) => id);
      const others = [...ids].filter((id) => !own.includes(id));
      choose(new Set(isChapterFullySelected(chapter) ? others : [...others, ...own]));
    },
    isChapterFullySelected,
    isChapterPartiallySelected: (chapter: ReferenceChapter) =>
      !isChapterFullySelected(chapter) && chapter.topics.some(({ id }) => ids.has(id)),
    questionGroups: chapters
      .flatMap(({ topics }) => topics)
      .filter(({ id }) => ids.has(id))
      .flatMap(questionGroupsOf),
  };
}
