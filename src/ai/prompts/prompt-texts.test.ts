import { expect, test } from "vitest";
import { clipAtWord, countDistinct, markSummary, withCount } from "./prompt-texts";

test.each([
  ["as long as allowed", "آب و  هوا", 8, "آب و هوا"],
  ["between two words, without the comma", "کمک به دوستان، مرتب", 16, "کمک به دوستان…"],
  ["inside a word that is too long to lose", "آب دانش‌آموزان", 9, "آب دانش‌…"],
  ["never through an emoji", "خوب😀😀", 5, "خوب…"],
  ["after a whole emoji", "خوب😀😀", 6, "خوب😀…"],
])("a text is cut %s", (_, text, max, expected) => {
  expect(clipAtWord(text, max)).toBe(expected);
  expect(expected.length).toBeLessThanOrEqual(max);
});

test("one title in three spellings is counted three times", () => {
  const titles = ["بی‌نظمی در کلاس", " ", "کمک", "بی نظمي  در كلاس.", "بی‌نظمی در کلاس!"];
  const groups = countDistinct(titles);
  expect(groups).toEqual([
    { text: "بی‌نظمی در کلاس", count: 3, last: 4 },
    { text: "کمک", count: 1, last: 2 },
  ]);
  expect(groups.map(withCount)).toEqual(["بی‌نظمی در کلاس (۳ بار)", "کمک"]);
});

const LEVELS = ["veryGood", "good", "acceptable", "good"] as const;
test.each([
  [[18, null, 12.5, null], "میانگین ۱۵٫۲۵ از ۲۰، کمینه ۱۲٫۵؛ بی نمره: ۲ خوب"],
  [[18, 15, 12, 15], "میانگین ۱۵ از ۲۰، کمینه ۱۲"],
  [[null, null, null, null], "۱ خیلی خوب، ۲ خوب، ۱ قابل قبول"],
  [undefined, "۱ خیلی خوب، ۲ خوب، ۱ قابل قبول"],
])("marks %j", (scores, summary) => {
  expect(markSummary(LEVELS, scores)).toBe(summary);
});
