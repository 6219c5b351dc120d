import type { ExamInput } from "@/store/repositories/exam-repository";
import { chapterName } from "@/store/rules/chapter-name";
import { toPersianDigits } from "@/store/rules/digits";
import type { TopicChoice } from "../expectation-table";

export type ExtraType = "dictation" | "essay";

export const EXTRA_TYPE_LABELS: Readonly<Record<ExtraType, string>> = { dictation: "املا", essay: "انشا" };

/** What an exam is about. All of it is optional; lists are in the order chosen. */
export interface ExamScope {
  chapters: readonly number[];
  topicIds: readonly string[];
  extraTypes: readonly ExtraType[];
  activities: readonly string[];
  pageFrom?: number;
  pageTo?: number;
}

export const WHOLE_SUBJECT: ExamScope = { chapters: [], topicIds: [], extraTypes: [], activities: [] };

const TITLE_LENGTH = 60;

/** The pages in the order of the book, whichever field they were typed in. */
function pageRangeOf({ pageFrom, pageTo }: ExamScope): { first: number; last: number } | undefined {
  const pages = [pageFrom, pageTo].filter((page) => page !== undefined);
  return pages.length ? { first: Math.min(...pages), last: Math.max(...pages) } : undefined;
}

export function pagesText(scope: ExamScope): string | undefined {
  const range = pageRangeOf(scope);
  if (!range) return;
  const { first, last } = range;
  return toPersianDigits(first === last ? `صفحات ${first}` : `صفحات ${first}–${last}`);
}

export function chaptersText({ chapters }: ExamScope): string | undefined {
  const counted = ascending(chapters).filter((chapter) => chapter !== 0);
  const names = [
    chapters.includes(0) && chapterName(0),
    counted.length > 0 && `فصل ${toPersianDigits(counted.join("، "))}`,
  ];
  return names.filter(Boolean).join("، ") || undefined;
}

export function ascending(numbers: readonly number[]): number[] {
  return [...numbers].sort((a, b) => a - b);
}

export function topicLabel({ chapterNumber, topic }: Pick<TopicChoice, "chapterNumber" | "topic">): string {
  return `${chapterName(chapterNumber)} — ${topic}`;
}

/** Those of the chosen topics that there still are. */
export function chosenTopics({ topicIds }: ExamScope, topics: readonly TopicChoice[]): TopicChoice[] {
  return topicIds.flatMap((id) => topics.find((topic) => topic.id === id) ?? []);
}

export function examTitle(scope: ExamScope, topics: readonly TopicChoice[]): string | undefined {
  const title = [
    chaptersText(scope),
    pagesText(scope),
    scope.extraTypes.map((type) => EXTRA_TYPE_LABELS[type]).join(" و "),
    scope.activities.join(" و "),
    chosenTopics(scope, topics)
      .map(({ topic }) => topic)
      .join("، "),
  ]
    .filter(Boolean)
    .join(" — ");
  return title.length > TITLE_LENGTH ? `${title.slice(0, TITLE_LENGTH - 1)}…` : title || undefined;
}

/** What the exam stores of it. What wasn't chosen is absent. */
export function examScopeFields(scope: ExamScope, topics: readonly TopicChoice[]): Partial<ExamInput> {
  const range = pageRangeOf(scope);
  return {
    title: examTitle(scope, topics),
    chapterNumbers: unlessEmpty(ascending(scope.chapters)),
    extraTypes: unlessEmpty(scope.extraTypes),
    activityTypes: unlessEmpty(scope.activities),
    lessonContentIds: unlessEmpty(scope.topicIds),
    pageFrom: range?.first,
    pageTo: range?.last,
  };
}

function unlessEmpty<Item>(list: readonly Item[]): Item[] | undefined {
  return list.length ? [...list] : undefined;
}
