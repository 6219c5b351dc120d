import { expect, test } from "vitest";
import type { LessonContent } from "@/store/core/records";
import { classifySkips } from "@/store/rules/skipped-topics";
import {
  adjacentChapterIndex,
  buildTopicQueue,
  findNextTopic,
  middlePendingBetween,
  type TopicQueueItem,
} from "./topic-queue";

const topic = (id: string, chapterNumber = 1) => ({ id, chapterNumber }) as LessonContent;
const skips = (kinds: Record<string, "deferred" | "dropped" | "taught_already">) =>
  classifySkips(Object.entries(kinds).map(([lessonContentId, kind]) => ({ lessonContentId, kind })));
const shown = (queue: readonly TopicQueueItem[]) =>
  queue.map(({ content, status }) => `${content.id} ${status}`);

test("what was put off comes back last, what was dropped never", () => {
  const topics = ["a", "b", "c", "d", "e"].map((id) => topic(id));
  const queue = buildTopicQueue(topics, new Set(["b"]), skips({ c: "deferred", e: "dropped" }));
  expect(shown(queue)).toEqual(["a pending", "b taught", "d pending", "c deferred"]);
});

test.each([
  ["the first open topic", ["a"], {}, "b"],
  ["a later one where the first was put off", ["a"], { b: "deferred" }, "c"],
  [
    "the first that was put off once nothing else is left",
    [],
    { a: "dropped", b: "deferred", c: "deferred" },
    "b",
  ],
  ["none where all is taught or left out", ["a"], { b: "taught_already", c: "dropped" }, undefined],
] as const)("the next lesson teaches %s", (_, taught, kinds, next) => {
  const topics = ["a", "b", "c"].map((id) => topic(id));
  expect(findNextTopic(topics, new Set(taught), skips(kinds))?.id).toBe(next);
});

test.each([
  ["forward to the next chapter", [1, 1, 2, 2], 0, 1, 2],
  ["forward from the first topic of the last chapter", [1, 2, 2, 2], 1, 1, 3],
  ["forward from its second topic", [1, 2, 2, 2], 2, 1, -1],
  ["forward from a last chapter of one topic", [1, 2], 1, 1, -1],
  ["back to the end of the chapter before", [1, 1, 2, 2], 3, -1, 1],
  ["back from the last topic of chapter 1", [1, 1, 1, 2], 2, -1, 0],
  ["back from its first topic", [1, 1, 2], 0, -1, -1],
  ["back from chapter 1 to an introduction", [0, 1, 1, 1], 2, -1, 0],
  ["from a place outside the queue", [1, 2], 5, 1, -1],
] as const)("a chapter's button leads %s", (_, chapters, from, direction, to) => {
  const queue = chapters.map((chapter, place) => ({
    content: topic(String(place), chapter),
    status: "pending" as const,
  }));
  expect(adjacentChapterIndex(queue, from, direction)).toBe(to);
});

test.each([
  ["d", ["b", "c"]],
  ["b", []],
  ["a", []],
  ["late", ["b", "c", "d"]],
  ["unknown", []],
])("teaching %s next passes over %j", (id, between) => {
  const topics = ["a", "b", "c", "d", "late"].map((other) => topic(other));
  const queue = buildTopicQueue(topics, new Set(["a"]), skips({ late: "deferred" }));
  expect(middlePendingBetween(queue, id).map(({ content }) => content.id)).toEqual(between);
});
