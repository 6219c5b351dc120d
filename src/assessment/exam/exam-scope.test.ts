import { expect, test } from "vitest";
import { type ExamScope, examScopeFields, examTitle, WHOLE_SUBJECT } from "./exam-scope";

const topics = [
  { id: "a", topic: "جمع", chapterNumber: 1 },
  { id: "b", topic: "ضرب", chapterNumber: 3 },
];

test.each<[string, Partial<ExamScope>, string | undefined]>([
  ["nothing", {}, undefined],
  ["chapters in order", { chapters: [3, 1] }, "فصل ۱، ۳"],
  ["the repetition before chapter 1", { chapters: [2, 0] }, "مرور، فصل ۲"],
  ["pages typed the wrong way round", { pageFrom: 20, pageTo: 12 }, "صفحات ۱۲–۲۰"],
  ["a single page", { pageTo: 15 }, "صفحات ۱۵"],
  [
    "everything",
    { chapters: [3], pageFrom: 2, extraTypes: ["essay", "dictation"], topicIds: ["b", "gone", "a"] },
    "فصل ۳ — صفحات ۲ — انشا و املا — ضرب، جمع",
  ],
  ["activities", { activities: ["نقاشی", "طراحی"] }, "نقاشی و طراحی"],
  ["exactly sixty letters", { activities: ["ا".repeat(60)] }, "ا".repeat(60)],
  ["one more", { activities: ["ا".repeat(61)] }, `${"ا".repeat(59)}…`],
])("the title says what was chosen: %s", (_, chosen, title) => {
  expect(examTitle({ ...WHOLE_SUBJECT, ...chosen }, topics)).toBe(title);
});

test("what wasn't chosen is not stored, and a single page is both ends", () => {
  const fields = examScopeFields({ ...WHOLE_SUBJECT, chapters: [3, 1], pageTo: 15 }, topics);
  expect(JSON.parse(JSON.stringify(fields))).toEqual({
    title: "فصل ۱، ۳ — صفحات ۱۵",
    chapterNumbers: [1, 3],
    pageFrom: 15,
    pageTo: 15,
  });
});
