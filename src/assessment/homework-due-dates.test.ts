import { expect, test } from "vitest";
import type { WeekParity } from "@/store/core/records";
import { getCurrentWeekParity } from "@/store/rules/parity";
import {
  getNextSchoolDaySubjects,
  getPreferredDueDate,
  type SchoolDaysInput,
  summaryDayLabel,
} from "./homework-due-dates";

/** A Saturday, the first day of an odd week. */
const SATURDAY = "2026-11-07";
const SUNDAY = "2026-11-08";
const MONDAY = "2026-11-09";
const NEXT_SUNDAY = "2026-11-15";

const lesson = (dayOfWeek: number, subjectId: string, weekParity?: WeekParity) => ({
  dayOfWeek,
  subjectId,
  weekParity,
});

function days(fields: Partial<SchoolDaysInput> & { daysOff?: string[]; anchor?: string }): SchoolDaysInput {
  const { daysOff = [], anchor, ...input } = fields;
  return {
    schedule: [
      lesson(1, "art"),
      lesson(2, "science", "even"),
      lesson(2, "math"),
      lesson(2, "math"),
      lesson(3, "math"),
    ],
    today: SATURDAY,
    isDayOff: (date) => daysOff.includes(date),
    weekParityForDate: (date) => getCurrentWeekParity(anchor, date),
    ...input,
  };
}

test.each<[string, string, Parameters<typeof days>[0], string | undefined]>([
  ["tomorrow", "math", {}, SUNDAY],
  ["never today", "art", {}, "2026-11-14"],
  ["after a holiday", "math", { daysOff: [SUNDAY] }, MONDAY],
  ["in the week that has the subject", "science", { anchor: SATURDAY }, NEXT_SUNDAY],
  ["in any week where they don't alternate", "science", {}, SUNDAY],
  ["not at all without lessons", "sport", {}, undefined],
  ["not at all in long holidays", "math", { isDayOff: () => true }, undefined],
])("homework is due %s", (_, subjectId, fields, date) => {
  expect(getPreferredDueDate({ subjectId, ...days(fields) })).toBe(date);
});

test.each<[string, Parameters<typeof days>[0], unknown, string]>([
  ["tomorrow", { anchor: SATURDAY }, { date: SUNDAY, subjectIds: ["math"], isTomorrow: true }, "فردا"],
  [
    "after a holiday",
    { daysOff: [SUNDAY] },
    { date: MONDAY, subjectIds: ["math"], isTomorrow: false },
    "دوشنبه",
  ],
  ["not within a month", { isDayOff: () => true }, null, "روز کاری بعد"],
])("the next school day is %s", (_, fields, next, label) => {
  const found = getNextSchoolDaySubjects(days(fields));
  expect(found).toEqual(next);
  expect(summaryDayLabel(found?.date, SATURDAY)).toBe(label);
});
