import { expect, test } from "vitest";
import { readMergeReply } from "./read-merge-reply";

const topic = (id: string) => ({ id, title: `عنوان ${id}`, objectives: [] });
const chapters = [
  { chapterNumber: 4, topics: ["a", "b", "c"].map(topic) },
  { chapterNumber: 5, topics: ["d", "e"].map(topic) },
];
const step = { title: " گام ", description: " شرح ", duration: 10 };
const pair = (topicAId: unknown, topicBId: unknown, plan: object = {}) => ({
  chapterNumber: 4,
  topicAId,
  topicBId,
  topicATitle: "ساختگی",
  mergedPlan: { topic: "کسر", specificObjectives: ["هدف", 3], teachingSteps: [step], ...plan },
});
const read = (...entries: unknown[]) => readMergeReply(JSON.stringify(entries), chapters);
const idsOf = (...entries: unknown[]) => read(...entries).map((each) => each.topicAId + each.topicBId);

test("the plan's order and titles hold, whatever the model makes of them", () => {
  expect(read(pair("e", "d"))).toMatchObject([
    { chapterNumber: 5, topicAId: "d", topicATitle: "عنوان d", topicBId: "e", topicBTitle: "عنوان e" },
  ]);
});

test("only pairs of two known topics count, each once: three at most, of the first five entries", () => {
  expect(idsOf(pair("a", "x"), pair("a", "a"), pair("a", "b"), pair("b", "c"), pair("d", "e"))).toEqual([
    "ab",
    "bc",
    "de",
  ]);
  const good = pair("a", "b");
  expect(idsOf(good, pair("b", "a"), pair("b", "c"), pair("a", "c"), pair("d", "e"))).toEqual([
    "ab",
    "bc",
    "ac",
  ]);
  const bad = [pair("a", 1), null, pair("a", "x"), { ...good, mergedPlan: undefined }];
  expect(() => read(...bad, pair("a", "b", { specificObjectives: "هدف" }), good)).toThrow("no valid merge");
});

test("nothing that fits is an answer, anything but a list isn't", () => {
  expect(read()).toEqual([]);
  expect(() => readMergeReply('{"a": 1}', chapters)).toThrow("not an array");
});

test("what is missing in a plan gets its usual value, and empty steps go", () => {
  const [suggestion] = read(
    pair("a", "b", {
      topic: undefined,
      teachingSteps: [
        { ...step, duration: 0 },
        { ...step, description: " " },
        { ...step, notes: [{ text: " نکته " }, { type: "praise", text: "" }] },
      ],
    }),
  );
  expect(suggestion?.mergedPlan).toEqual({
    topic: "عنوان a + عنوان b",
    specificObjectives: ["هدف"],
    teachingSteps: [
      { title: "گام", description: "شرح", duration: 15 },
      { title: "گام", description: "شرح", duration: 10, notes: [{ type: "sessionNote", text: "نکته" }] },
    ],
    summary: "",
    estimatedTime: 90,
  });
});
