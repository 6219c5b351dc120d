import { expect, test } from "vitest";
import type { SessionContent } from "@/store/core/records";
import { SESSION_CONTENT_FIELDS } from "@/store/rules/lesson-sequence";
import {
  blankDraft,
  draftFromContent,
  normalizeDraft,
  normalizeHomework,
  stepsDurationSum,
} from "./lesson-plan-draft";
import { emptyMedia } from "./media-refs";

const EMPTY_HOMEWORK = ["general", "challenging", "creative", "group"].map((level) => ({ level, text: "" }));

test("a new plan goes on where the topic before it ends", () => {
  const previous = { ...blankDraft(), section: 3, chapterNumber: 4, pageEnd: 37 };
  expect(blankDraft(previous)).toMatchObject({ section: 3, chapterNumber: 4, pageStart: 38, pageEnd: 39 });
  expect(blankDraft({ pageEnd: 0 })).toMatchObject({ pageStart: 0, pageEnd: 0 });
  expect(blankDraft()).toMatchObject({ section: 1, chapterNumber: 1, pageStart: 1, pageEnd: 2 });
  expect(stepsDurationSum(blankDraft().teachingSteps)).toBe(45);
});

test("a topic whose lists a revert has emptied can be edited, and a syllabus stub stays without steps", () => {
  const nothing: Partial<SessionContent> = Object.fromEntries(
    SESSION_CONTENT_FIELDS.map((field) => [field, null]),
  );
  expect(draftFromContent({ ...nothing, topic: "جمع" })).toEqual({ ...blankDraft(), topic: "جمع" });
  expect(draftFromContent({ teachingSteps: [], homeworkSuggestions: [] })).toMatchObject({
    teachingSteps: [],
    homeworkSuggestions: EMPTY_HOMEWORK,
  });
  const media = JSON.parse('{ "worksheet": null, "bookPage": [{ "assetId": "a", "caption": "" }] }');
  expect(draftFromContent({ media }).media).toEqual({ ...emptyMedia(), bookPage: media.bookPage });
});

test("two drafts of one plan are the same text, whatever the order of its stored keys", () => {
  const step = { duration: 5, title: "a", description: "", notes: [], media: [] };
  const stored = { pageEnd: 4, topic: "جمع", teachingSteps: [step] };
  const restored = {
    teachingSteps: [{ media: [], notes: [], title: "a", description: "", duration: 5 }],
    topic: "جمع",
    pageEnd: 4,
  };
  const text = (content: Partial<SessionContent>) =>
    JSON.stringify(normalizeDraft(draftFromContent(content)));
  expect(text(restored)).toBe(text(stored));
});

test("a stored plan holds nothing that was left blank", () => {
  const draft = {
    ...blankDraft(),
    topic: " جمع ",
    calendarNote: "شب یلدا",
    sessionObjectives: ["", " هدف "],
    teacherNotes: [
      { type: "praise" as const, text: " " },
      { type: "safety" as const, text: " قیچی " },
    ],
    homeworkSuggestions: [{ level: "creative" as const, text: " بساز " }],
    examSampleQuestions: [
      { type: "short_answer" as const, question: " ", answer: "گم می‌شود" },
      { type: "multiple_choice" as const, question: "۲+۲؟", answer: " ۴ ", options: ["۳ ", "۴"] },
      { type: "true_false" as const, question: "؟", answer: "درست", options: ["a"], answerNote: " " },
    ],
  };
  const before = structuredClone(draft);
  expect(normalizeDraft(draft)).toMatchObject({
    topic: "جمع",
    calendarNote: "",
    sessionObjectives: ["هدف"],
    teacherNotes: [{ type: "safety", text: "قیچی" }],
    homeworkSuggestions: EMPTY_HOMEWORK.map((entry) =>
      entry.level === "creative" ? { ...entry, text: "بساز" } : entry,
    ),
  });
  expect(normalizeDraft(draft).examSampleQuestions).toEqual([
    { type: "multiple_choice", question: "۲+۲؟", answer: "۴", options: ["۳", "۴", "", ""] },
    { type: "true_false", question: "؟", answer: "درست" },
  ]);
  expect(normalizeDraft({ ...draft, isCalendarBound: true }).calendarNote).toBe("شب یلدا");
  expect(draft).toEqual(before);
  expect(normalizeHomework(null)).toEqual(EMPTY_HOMEWORK);
});
