/*
 * Checks how the odd and even weeks are merged into one view, and how that view differs for a
 * classroom without alternation. Short strings are expanded into a Saturday of lessons, and
 * `combine` flattens the result to the number, name, colour and parities that the cases compare.
 */
import { expect, test } from "vitest";
import type { WeekParity } from "@/store/core/records";
import {
  buildCombinedWeekSchedule,
  combinedWeekHasParityDiffs,
  filterScheduleByParity,
  hasRotatingLessons,
  type ScheduleDayView,
} from "./combined-week";

/** Saturday with lessons written as "order subject" or "order subject week". */
function saturday(...lessons: string[]): ScheduleDayView[] {
  // "1 art even" gives order 1, subject "art" and the even week. Without a third word the
  // `weekParity` key is left out, which marks a weekly lesson. Colour and icon are built from the
  // subject, so an expectation shows whose colour won.
  const views = lessons.map((text) => {
    const [order, subjectId = "", week] = text.split(" ");
    return {
      scheduleId: text,
      subjectId,
      subjectName: subjectId,
      subjectColor: `colour of ${subjectId}`,
      subjectIcon: `icon of ${subjectId}`,
      lessonOrder: Number(order),
      ...(week && { weekParity: week as WeekParity }),
    };
  });
  return [{ dayOfWeek: 1, dayName: "شنبه", lessons: views }];
}

/**
 * Parities are joined in part order, odd week first: "other,current" means that the even week is
 * the current one. A single entry means that the weeks were not merged.
 */
const combine = (days: ScheduleDayView[], currentParity?: WeekParity) =>
  buildCombinedWeekSchedule(days, currentParity).flatMap((day) =>
    day.lessons.map(({ lessonOrder, subjectName, subjectColor, parts }) => [
      lessonOrder,
      subjectName,
      subjectColor,
      parts.map((part) => part.displayParity).join(),
    ]),
  );

// In the last case math is the first match for both weeks because it is listed before art, so the
// two sides agree and one part remains.
test.each([
  ["a lesson of every week shows once", ["1 math"], "even", ["math", "colour of math", "current"]],
  [
    "so does the same subject in two rows",
    ["1 math odd", "1 math even"],
    "even",
    ["math", "colour of math", "current"],
  ],
  [
    "the current week gives the colour",
    ["1 math odd", "1 art even"],
    "even",
    ["math/art", "colour of art", "other,current"],
  ],
  [
    "a week without a lesson shows a dash",
    ["1 math odd"],
    "odd",
    ["math/—", "colour of math", "current,other"],
  ],
  [
    "and leaves the colour to the other",
    ["1 math odd"],
    "even",
    ["math/—", "colour of math", "other,current"],
  ],
  ["a dash of the odd week comes first", ["1 art even"], "odd", ["—/art", "colour of art", "current,other"]],
  [
    "a weekly lesson stands in for the week that has none",
    ["1 math", "1 art even"],
    "odd",
    ["math", "colour of math", "current"],
  ],
] as const)("%s", (_, lessons, current, shown) => {
  // The cases use lesson 1 only, so its number is added here.
  expect(combine(saturday(...lessons), current)).toEqual([[1, ...shown]]);
});

test("lessons come by their number, whichever week holds them", () => {
  // Lessons 2 and 3 are each held in one week only; the dash on the other side makes them merged,
  // hence the parity difference.
  const days = saturday("1 math", "2 art even", "3 sport odd");
  expect(combine(days, "odd").map(([order]) => order)).toEqual([1, 2, 3]);
  expect(combinedWeekHasParityDiffs(buildCombinedWeekSchedule(days, "odd"))).toBe(true);
});

test("without alternating weeks every row is a lesson of its own, an even one faint", () => {
  // With no current parity, rows are compared with "odd" and never merged, so lesson 2 appears
  // twice and its even row is "other".
  const days = saturday("1 math", "2 art odd", "2 sport even");
  expect(combine(days)).toEqual([
    [1, "math", "colour of math", "current"],
    [2, "art", "colour of art", "current"],
    [2, "sport", "colour of sport", "other"],
  ]);
  // This looks at merged lessons, of which there are none here, while `hasRotatingLessons` looks
  // at the parity of the stored rows.
  expect(combinedWeekHasParityDiffs(buildCombinedWeekSchedule(days))).toBe(false);
  expect(hasRotatingLessons(days)).toBe(true);
  // Math has no parity and therefore belongs to the even week too.
  const evenWeek = filterScheduleByParity(days, "even");
  expect(evenWeek[0]?.lessons.map((lesson) => lesson.subjectId)).toEqual(["math", "sport"]);
});
