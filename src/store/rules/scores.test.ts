import { describe, expect, test } from "vitest";
import {
  assertScoreMatchesLevel,
  formatScore,
  formatScoreStats,
  gradingScaleFor,
  levelForScore,
  parseScore,
  SCORE_BINS,
  scoreBinLabel,
  scoreHistogram,
  scoreOf,
  scoreStats,
} from "./scores";

test.each([
  [0, "needsEffort"],
  [9.75, "needsEffort"],
  [10, "acceptable"],
  [13.75, "acceptable"],
  [14, "good"],
  [16.75, "good"],
  [17, "veryGood"],
  [20, "veryGood"],
])("a score of %d is %s", (score, level) => {
  expect(levelForScore(score)).toBe(level);
});

test("every score that can be given lies in the bin of its level", () => {
  const scores = Array.from({ length: 81 }, (_, index) => index / 4);
  const bins = scores.map((score) => scoreHistogram([score]));
  expect(bins.every((counts) => counts.filter(Boolean).length === 1)).toBe(true);
  expect(bins.map((counts) => SCORE_BINS[counts.indexOf(1)]?.level)).toEqual(scores.map(levelForScore));
});

test.each([20.25, -0.25, 15.1, Number.NaN, Number.POSITIVE_INFINITY])("%d is no score", (score) => {
  expect(() => levelForScore(score)).toThrow(`نمره‌ی نامعتبر: ${score}`);
  expect(scoreOf({ score })).toBeUndefined();
});

test("a score must agree with the level beside it", () => {
  expect(() => assertScoreMatchesLevel(undefined, "good")).not.toThrow();
  expect(() => assertScoreMatchesLevel(15, "good")).not.toThrow();
  expect(() => assertScoreMatchesLevel(15, "veryGood")).toThrow(
    "سطح veryGood با نمره‌ی 15 نمی‌خواند (باید good)",
  );
  expect(() => assertScoreMatchesLevel(15.1, "good")).toThrow("نمره باید ۰ تا ۲۰ با گام ۰٫۲۵ باشد: 15.1");
  expect(() => assertScoreMatchesLevel(null, "good")).toThrow("گام ۰٫۲۵ باشد: null");
});

describe("a typed score", () => {
  test.each([
    ["۱۵٫۵", 15.5],
    ["15/5", 15.5],
    ["١٨", 18],
    [" 15. ", 15],
    ["۱۷.۲۵", 17.25],
    ["0", 0],
    ["20.00", 20],
  ])("%s is read", (text, value) => {
    expect(parseScore(text)).toEqual({ ok: true, value });
  });

  test.each([
    ["  ", "empty"],
    ["-5", "format"],
    ["abc", "format"],
    ["100", "format"],
    ["15.255", "format"],
    ["1 5", "format"],
    [".5", "format"],
    ["1.5.5", "format"],
    ["21", "range"],
    ["20.25", "range"],
    ["15.3", "step"],
  ])("%s is refused", (text, reason) => {
    expect(parseScore(text)).toEqual({ ok: false, reason });
  });
});

test("scores are written with Persian digits and no needless zeros", () => {
  const texts = [15.5, 18, 17.25, 16.6667, 0, 20, 9.75, 12.005].map(formatScore);
  expect(texts).toEqual(["۱۵٫۵", "۱۸", "۱۷٫۲۵", "۱۶٫۶۷", "۰", "۲۰", "۹٫۷۵", "۱۲٫۰۱"]);
  expect(SCORE_BINS.map((_, index) => scoreBinLabel(index)).slice(0, 2)).toEqual([
    "۰ تا ۹٫۷۵",
    "۱۰ تا ۱۱٫۷۵",
  ]);
});

test("a list of scores is summed up", () => {
  const stats = { count: 3, average: 16.5, min: 15, max: 18.5 };
  expect(scoreStats([15, 16, 18.5])).toEqual(stats);
  expect(scoreStats([])).toBeNull();
  expect(scoreStats([16, 16, 16, 16, 16, 16, 16, 16, 16, 16.25])?.average).toBe(16.03);
  expect(formatScoreStats(stats)).toBe("میانگین ۱۶٫۵، کمینه ۱۵، بیشینه ۱۸٫۵");
  expect(scoreHistogram([9.75, 9.8, 10, 19, 20, 25])).toEqual([1, 1, 0, 0, 0, 2]);
});

test("secondary classes are marked out of 20, whatever the teacher chose", () => {
  expect(gradingScaleFor({ grade: 7 }, { gradingScale: "descriptive4" })).toBe("numeric20");
  expect(gradingScaleFor({ grade: 3 }, { gradingScale: "numeric20" })).toBe("numeric20");
  expect(gradingScaleFor({ grade: 3 }, {})).toBe("descriptive4");
  expect(gradingScaleFor(null, null)).toBe("descriptive4");
});
