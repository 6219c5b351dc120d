import { expect, test } from "vitest";
import type { SessionContent } from "@/store/core/records";
import {
  compareLessonSequence,
  type LessonPlace,
  pickLatestBySequence,
  pickSessionContent,
  SESSION_CONTENT_FIELDS,
} from "./lesson-sequence";

test.each<[string, LessonPlace, LessonPlace]>([
  ["the teacher's order wins over the plan's", { planOrder: 1 }, { planOrder: 0, teacherPlanOrder: 2 }],
  ["on one place the teacher's topic follows", { planOrder: 3 }, { planOrder: 9, teacherPlanOrder: 3 }],
  ["without an order the pages decide", { pageEnd: 12, planOrder: 9 }, { pageEnd: 14 }],
  [
    "the end of a chapter closes its page",
    { pageEnd: 12, pageStart: 1 },
    { pageEnd: 12, pageStart: 9, isChapterEnd: true },
  ],
  [
    "of topics that end together the later start comes first",
    { pageStart: 12, pageEnd: 12 },
    { pageStart: 10, pageEnd: 12 },
  ],
])("%s", (_, first, second) => {
  expect(compareLessonSequence(first, second)).toBeLessThan(0);
  expect(compareLessonSequence(second, first)).toBeGreaterThan(0);
});

test("of topics at one place the last of the list was taught last", () => {
  const [a, b, c] = [{ planOrder: 2 }, { planOrder: 2 }, { planOrder: 1 }];
  expect(pickLatestBySequence([a, b, c])).toBe(b);
  expect(pickLatestBySequence([])).toBeNull();
});

test("a snapshot holds every session field and shares nothing with the lesson", () => {
  const lesson = { id: "x", topic: "کسرها", sessionObjectives: ["الف"], grade: 5 };
  const snapshot: SessionContent = pickSessionContent(lesson);
  expect(Object.keys(snapshot)).toEqual([...SESSION_CONTENT_FIELDS]);
  expect(snapshot).toMatchObject({ topic: "کسرها", sessionObjectives: ["الف"], media: null });
  snapshot.sessionObjectives.push("ب");
  expect(lesson.sessionObjectives).toEqual(["الف"]);
});
