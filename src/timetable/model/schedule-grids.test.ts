/*
 * Checks the editor's pair of grids: their shape, switching alternation on and off, and the way
 * from stored rows to grids and back to rows. Most cases fill only the first cell of each week,
 * which is enough to tell which grid survived or was copied.
 */
import { expect, test } from "vitest";
import {
  buildGridsFromSchedule,
  collapseRotatingGrids,
  createEmptyGrid,
  expandRotatingGrids,
  filledCellsOf,
  gridsToScheduleItems,
  type ScheduleGrids,
  shouldConfirmRotatingOff,
} from "./schedule-grids";

/** The first lesson of Saturday in each week. */
function gridsWith(odd: string, even: string): ScheduleGrids {
  // Index 0 is day 1, lesson 1. Each call builds a new grid, so the two weeks share no cells.
  const grid = (subjectId: string) =>
    createEmptyGrid().map((cell, i) => (i === 0 ? { ...cell, subjectId } : cell));
  return { odd: grid(odd), even: grid(even) };
}

test("a grid holds five lessons on each of five days", () => {
  const grid = createEmptyGrid();
  expect(grid).toHaveLength(25);
  // Cells run day by day: index 5 gives day 5 / 5 + 1 = 2 and lesson 5 % 5 + 1 = 1.
  expect(grid[5]).toEqual({ dayOfWeek: 2, lessonOrder: 1, subjectId: "" });
  expect(grid.at(-1)).toEqual({ dayOfWeek: 5, lessonOrder: 5, subjectId: "" });
});

test("alternating weeks begin as copies, unless the even one holds lessons already", () => {
  const copied = expandRotatingGrids(gridsWith("math", ""));
  expect(copied).toEqual(gridsWith("math", "math"));
  // The even week must be a grid of its own, or an edit in one week would show in the other.
  expect(copied.even).not.toBe(copied.odd);
  expect(expandRotatingGrids(gridsWith("math", "art"))).toEqual(gridsWith("math", "art"));
});

// Each row holds the grids, the week to keep, the subject that is left and whether to ask first.
// In the third case the kept odd week is empty, so the even one survives, yet the question is
// still asked because that other week holds lessons.
test.each([
  ["keeps the wanted week and asks before the other goes", gridsWith("math", "art"), "even", "art", true],
  ["asks nothing when the other week is empty", gridsWith("math", ""), "odd", "math", false],
  ["saves the only filled week", gridsWith("", "art"), "odd", "art", true],
  ["of two empty weeks leaves an empty one", gridsWith("", ""), "even", "", false],
] as const)("switching off %s", (_, grids, keep, left, asks) => {
  // Whichever week survives ends up in `odd`, the only grid that counts without alternation.
  expect(collapseRotatingGrids(grids, keep)).toEqual(gridsWith(left, ""));
  expect(shouldConfirmRotatingOff(grids, keep)).toBe(asks);
});

test("stored lessons fill the grids of their weeks, and go back as they came", () => {
  const lesson = { dayOfWeek: 1, lessonOrder: 1, subjectId: "math" };
  // The last two rows, lesson 6 and day 6, lie outside the grid and must vanish without an error.
  const rows = [
    lesson,
    { ...lesson, lessonOrder: 2, subjectId: "art", weekParity: "odd" as const },
    { ...lesson, lessonOrder: 3, subjectId: "sport", weekParity: "even" as const },
    { ...lesson, lessonOrder: 6 },
    { ...lesson, dayOfWeek: 6 },
  ];
  const subjects = (isRotating: boolean) => {
    const { odd, even } = buildGridsFromSchedule(rows, isRotating);
    return [odd, even].map((grid) => filledCellsOf(grid).map((cell) => cell.subjectId));
  };
  expect(subjects(true)).toEqual([
    ["math", "art"],
    ["math", "sport"],
  ]);
  // Without alternation the weekly lesson goes to the odd grid alone, but a row marked even still
  // lands in the even one.
  expect(subjects(false)).toEqual([["math", "art"], ["sport"]]);

  const grids = buildGridsFromSchedule(rows, true);
  // With alternation, weekly math comes back as two rows, one for each week. Without it only the
  // odd grid is written, with null as parity, so sport is left out.
  const items = (isRotating: boolean) =>
    gridsToScheduleItems(grids, "class", isRotating).map((item) => [item.subjectId, item.weekParity]);
  expect(items(true)).toEqual([
    ["math", "odd"],
    ["art", "odd"],
    ["math", "even"],
    ["sport", "even"],
  ]);
  expect(items(false)).toEqual([
    ["math", null],
    ["art", null],
  ]);
});
