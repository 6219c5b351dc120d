import { expect, test } from "vitest";
import type { PerformanceLevel } from "@/store/core/records";
import { freshDatabase } from "@/testing/database";
import { seedTopics } from "@/testing/seed-topics";
import { activityKindOf } from "./activity-kinds";
import { buildExpectationDetails } from "./expectation-details";
import {
  computeOverallLevel,
  getActivityExpectationTable,
  getExpectationTable,
  projectExpectationLevels,
  selectTopicsFromContent,
} from "./expectation-table";

freshDatabase();

const GRADE = 5;
const SUBJECT = "subj_g5_2";
const objectives = (count: number) => Array.from({ length: count }, (_, index) => `هدف ${index}`);

test.each<[PerformanceLevel[], PerformanceLevel | null]>([
  [[], null],
  [["acceptable"], "acceptable"],
  [["veryGood", "good"], "good"],
  [["needsEffort", "veryGood", "veryGood"], "veryGood"],
  [["needsEffort", "acceptable", "good", "veryGood"], "acceptable"],
])("the level in the middle of %j", (levels, overall) => {
  expect(computeOverallLevel(levels)).toBe(overall);
});

test("the chosen topics, else the chosen chapters, give at most six objectives in the order of the book", async () => {
  const contents = await seedTopics(GRADE, SUBJECT, [
    { topic: "ب", chapterNumber: 2, pageStart: 30, sessionObjectives: ["در فصل دو"] },
    { topic: "الف", pageStart: 10, sessionObjectives: objectives(4) },
    { topic: "همان صفحه", pageStart: 10, sessionObjectives: objectives(3), isPlanAvailable: false },
    { topic: "بی‌هدف", chapterNumber: 3 },
    { topic: "درس یک", chapterNumber: 4, pageStart: 49 },
    { topic: "درس دو، بی صفحه", chapterNumber: 4, pageStart: 0 },
  ]);
  const table = await getExpectationTable(GRADE, SUBJECT, [1, 2], []);
  expect(table).toMatchObject({ status: "ready", total: 8, capped: true });
  expect(table.expectations.map((row) => row.key)).toEqual([
    ...["الف:0", "الف:1", "الف:2", "الف:3"],
    ...["همان صفحه:0", "همان صفحه:1"],
  ]);
  expect(selectTopicsFromContent(contents, [1, 2]).map(({ id }) => id)).toEqual(["الف", "ب"]);
  expect(selectTopicsFromContent(contents, [4]).map(({ id }) => id)).toEqual(["درس یک", "درس دو، بی صفحه"]);

  const ofTopic = await getExpectationTable(GRADE, SUBJECT, [1], ["ب"]);
  expect(ofTopic).toMatchObject({ status: "ready", total: 1, capped: false });
  expect(
    projectExpectationLevels({ "الف:0": "good", "ب:0": "veryGood" }, ofTopic.expectations),
    "ratings of rows that are gone are dropped",
  ).toEqual({ "ب:0": "veryGood" });

  const statusOf = async (chapters: number[], subject = SUBJECT) =>
    (await getExpectationTable(GRADE, subject, chapters, [])).status;
  expect([await statusOf([3]), await statusOf([]), await statusOf([1], "subj_g5_9")]).toEqual([
    "no-objectives",
    "no-objectives",
    "no-content",
  ]);
});

test("an activity finds its lessons by their words", async () => {
  const { activities = {} } = activityKindOf("هنر") ?? {};
  const tableOf = (chosen: string[]) => getActivityExpectationTable(GRADE, SUBJECT, chosen, activities);
  expect((await tableOf([])).status).toBe("no-content");
  await seedTopics(GRADE, SUBJECT, [
    { topic: "کار با گل رس", sessionObjectives: ["ظرف می‌سازد"] },
    { topic: "خط", sessionObjectives: ["با رنگ می‌نویسد"] },
    { topic: "نمایش" },
  ]);
  expect((await tableOf([])).status).toBe("no-activities");
  expect((await tableOf(["تئاتر و نمایش"])).status, "found, but without objectives").toBe("no-objectives");
  const { expectations } = await tableOf(["نقاشی", "کاردستی"]);
  expect(expectations.map((row) => row.text)).toEqual(["ظرف می‌سازد", "با رنگ می‌نویسد"]);
});

test("stored ratings are read back, but for objectives that are gone", async () => {
  const contents = await seedTopics(GRADE, SUBJECT, [
    { topic: "درس:۲", sessionObjectives: ["یک", "دو"] },
    { topic: "برگشته", sessionObjectives: JSON.parse("null") },
  ]);
  const lessons = new Map(contents.map((lesson) => [lesson.id, lesson]));
  const levels: Record<string, PerformanceLevel> = {
    "درس:۲:1": "good",
    "درس:۲:2": "good",
    "درس:۲:": "good",
    "برگشته:0": "good",
    "حذف‌شده:0": "good",
  };
  expect(buildExpectationDetails(levels, lessons)).toEqual([
    { key: "درس:۲:1", level: "good", text: "دو", topic: "درس:۲", chapterNumber: 1 },
  ]);
});
