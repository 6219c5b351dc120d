import type { LessonContent, MergedSession } from "@/store/core/records";
import type { SkipSets } from "@/store/rules/skipped-topics";

export interface TopicQueueItem {
  content: LessonContent;
  status: "taught" | "pending" | "deferred";
}

/** The topics of a subject in the order of the plan, then those put off. Expects them in that order. */
export function buildTopicQueue(
  topics: readonly LessonContent[],
  taughtIds: ReadonlySet<string>,
  { deferred, dropped }: SkipSets,
): TopicQueueItem[] {
  const queue: TopicQueueItem[] = [];
  const putOff: TopicQueueItem[] = [];
  for (const content of topics) {
    if (dropped.has(content.id)) continue;
    if (taughtIds.has(content.id)) queue.push({ content, status: "taught" });
    else if (deferred.has(content.id)) putOff.push({ content, status: "deferred" });
    else queue.push({ content, status: "pending" });
  }
  return [...queue, ...putOff];
}

/** What the next lesson teaches: a topic that was put off only once nothing else is left. */
export function findNextTopic(
  topics: readonly LessonContent[],
  taughtIds: ReadonlySet<string>,
  { deferred, excluded }: SkipSets,
): LessonContent | null {
  const open = topics.filter(({ id }) => !taughtIds.has(id) && !excluded.has(id));
  return open.find(({ id }) => !deferred.has(id)) ?? open[0] ?? null;
}

/** Where one topic of a catch-up session was taught alone, there is nothing left to join. */
export function isStillToTeach({ sourceItems }: MergedSession, taughtIds: ReadonlySet<string>): boolean {
  return sourceItems.length >= 2 && !sourceItems.some((item) => taughtIds.has(item.lessonContentId));
}

/** Where a jump to the next or the previous chapter leads, or -1. */
export function adjacentChapterIndex(
  queue: readonly TopicQueueItem[],
  index: number,
  direction: 1 | -1,
): number {
  const chapters = queue.map(({ content }) => content.chapterNumber);
  const chapter = chapters[index];
  if (chapter === undefined) return -1;
  const first = chapters.indexOf(chapter);
  const last = chapters.lastIndexOf(chapter);

  if (direction === 1) {
    const next = chapters.findIndex((other, place) => place > index && other > chapter);
    if (next >= 0) return next;
    return chapter === Math.max(...chapters) && index === first && first !== last ? last : -1;
  }
  if (chapter === 1 && index === first) return -1;
  if (chapter === 1 && index === last) return first;
  return chapters
    .slice(0, index)
    .map((other) => other < chapter)
    .lastIndexOf(true);
}

/** The pending topics that teaching a later one would pass over. */
export function middlePendingBetween(queue: readonly TopicQueueItem[], topicId: string): TopicQueueItem[] {
  const isPending = ({ status }: TopicQueueItem) => status === "pending";
  const target = queue.findIndex(({ content }) => content.id === topicId);
  return queue.slice(0, Math.max(target, 0)).filter(isPending);
}
