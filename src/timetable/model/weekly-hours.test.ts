import { expect, test } from "vitest";
import { formatSessionsFa, getRequiredSessions, lessonsPerDayFor, secondaryBellsFor } from "./weekly-hours";

test.each([
  ["no grade yet", undefined, undefined, [5, 5, 5, 5, 4]],
  ["a primary class", 6, 3, [5, 5, 5, 5, 4]],
  ["grade 7", 7, undefined, [3, 3, 3, 3, 3]],
  ["a grade with branches", 10, undefined, [4, 4, 4, 4, 4]],
  ["more than a day holds", 8, 9, [5, 5, 5, 5, 5]],
  ["a day is never without lessons", 8, 0, [1, 1, 1, 1, 1]],
])("lessons a day: %s", (_, grade, bells, days) => {
  expect(Object.values(lessonsPerDayFor(grade, bells))).toEqual(days);
});

test.each([
  ["an empty timetable", 8, [], 3],
  ["a filled lesson beyond the usual ones", 8, [1, 4], 4],
  ["a lesson that no day can hold", 9, [7], 5],
])("a secondary class starts with: %s", (_, grade, inUse, bells) => {
  expect(secondaryBellsFor(grade, inUse)).toBe(bells);
});

test("halves are written with the Persian decimal mark", () => {
  expect([2.5, 11].map(formatSessionsFa)).toEqual(["۲٫۵", "۱۱"]);
});

test.each<[string, number, Parameters<typeof getRequiredSessions>]>([
  ["the mean of two weeks", 2.5, [3, "علوم"]],
  ["the odd week", 3, [3, "علوم", "odd"]],
  ["the even week", 2, [3, "علوم", "even"]],
  ["the same in both weeks", 4, [3, "ریاضی", "even"]],
  ["a subject that the grade doesn't have", 0, [1, "هدیه‌های آسمانی"]],
  ["another spelling", 0, [2, "هدیه های آسمانی"]],
  ["a subject of the teacher's own", 0, [2, "شطرنج"]],
  ["a branch not chosen yet", 0, [11, "انگلیسی"]],
  ["the hours of a branch", 4, [12, "زیست‌شناسی", null, "exp"]],
])("official lessons: %s", (_, sessions, question) => {
  expect(getRequiredSessions(...question)).toBe(sessions);
});
