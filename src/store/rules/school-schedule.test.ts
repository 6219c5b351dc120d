import { expect, test } from "vitest";
import {
  decodeScheduleCells,
  encodeScheduleCells,
  parseSchoolSchedule,
  sameScheduleCells,
} from "./school-schedule";

const everyWeek = { dayOfWeek: 1, lessonOrder: 2, subjectId: "subj_g3:1", weekParity: null };
const oddWeeks = { dayOfWeek: 5, lessonOrder: 1, subjectId: "math", weekParity: "odd" as const };

test("cells and their texts lead to each other", () => {
  const texts = encodeScheduleCells([oddWeeks, everyWeek, oddWeeks]);
  expect(texts).toEqual(["1:2:all:subj_g3:1", "5:1:odd:math"]);
  expect(decodeScheduleCells(texts)).toEqual([everyWeek, oddWeeks]);
  expect(sameScheduleCells([everyWeek, oddWeeks], [oddWeeks, everyWeek, everyWeek])).toBe(true);
  expect(sameScheduleCells([everyWeek], [oddWeeks])).toBe(false);
});

test.each([
  ["Thursday", { ...everyWeek, dayOfWeek: 6 }],
  ["a sixth lesson", { ...everyWeek, lessonOrder: 6 }],
  ["half a lesson", { ...everyWeek, lessonOrder: 1.5 }],
  ["a subject id with a space", { ...everyWeek, subjectId: "my math" }],
  ["too long a subject id", { ...everyWeek, subjectId: "x".repeat(65) }],
  ["the written-out parity", { ...everyWeek, weekParity: "all" }],
  ["no cell", null],
])("a school's timetable leaves out %s", (_, cell) => {
  expect(parseSchoolSchedule({ cells: [cell, oddWeeks] })?.cells).toEqual([oddWeeks]);
});

test("a timetable needs its cells, and an anchor in the right form", () => {
  expect([parseSchoolSchedule({}), parseSchoolSchedule(null)]).toEqual([undefined, undefined]);
  const anchorOf = (rotationAnchor: unknown) =>
    parseSchoolSchedule({ cells: [], rotationAnchor })?.rotationAnchor;
  expect(["2026-09-19", "2026/09/19", undefined].map(anchorOf)).toEqual(["2026-09-19", null, null]);
});
