import type { WeeklySchedule, WeekParity } from "@/store/core/records";
import { secondaryBellsFor, WEEK_LABEL } from "./weekly-hours";

export interface EditorCell {
  /** 1 = Saturday to 5 = Wednesday. */
  dayOfWeek: number;
  /** From 1. */
  lessonOrder: number;
  /** Empty for a free lesson. */
  subjectId: string;
}

/** Five days of five lessons for each week. Without alternating weeks only `odd` counts and holds every week. */
export interface ScheduleGrids {
  odd: EditorCell[];
  even: EditorCell[];
}

/** A lesson to store; null stands for every week. */
export interface ScheduleItem extends EditorCell {
  classroomId: string;
  weekParity: WeekParity | null;
}

type PlacedLesson = Pick<WeeklySchedule, "dayOfWeek" | "lessonOrder" | "subjectId"> & {
  weekParity?: WeekParity | null;
};

const SCHOOL_DAYS = 5;
export const TOTAL_LESSONS = 5;

export function createEmptyGrid(): EditorCell[] {
  return Array.from({ length: SCHOOL_DAYS * TOTAL_LESSONS }, (_, index) => ({
    dayOfWeek: Math.floor(index / TOTAL_LESSONS) + 1,
    lessonOrder: (index % TOTAL_LESSONS) + 1,
    subjectId: "",
  }));
}

/** A lesson of every week stands in both grids while the weeks alternate. Lessons outside the grid are left out. */
export function buildGridsFromSchedule(rows: readonly PlacedLesson[], isRotating: boolean): ScheduleGrids {
  const grids: ScheduleGrids = { odd: createEmptyGrid(), even: createEmptyGrid() };
  for (const row of rows) {
    const isOfOneWeek = row.weekParity === "odd" || row.weekParity === "even";
    if (row.weekParity !== "even") place(grids.odd, row);
    if (isOfOneWeek ? row.weekParity === "even" : isRotating) place(grids.even, row);
  }
  return grids;
}

function place(grid: readonly EditorCell[], { dayOfWeek, lessonOrder, subjectId }: PlacedLesson): void {
  const cell = grid.find((each) => each.dayOfWeek === dayOfWeek && each.lessonOrder === lessonOrder);
  if (cell) cell.subjectId = subjectId;
}

export function gridsToScheduleItems(
  grids: ScheduleGrids,
  classroomId: string,
  isRotating: boolean,
): ScheduleItem[] {
  const itemsOf = (grid: readonly EditorCell[], weekParity: WeekParity | null) =>
    filledCellsOf(grid).map((cell) => ({ ...cell, classroomId, weekParity }));
  return isRotating
    ? [...itemsOf(grids.odd, "odd"), ...itemsOf(grids.even, "even")]
    : itemsOf(grids.odd, null);
}

/** Alternation switched on: a week without lessons begins as a copy of the other. */
export function expandRotatingGrids(grids: ScheduleGrids): ScheduleGrids {
  return isFilled(grids.even) ? grids : { odd: grids.odd, even: copyGrid(grids.odd) };
}

/** Alternation switched off: the kept week stays, unless only the other one holds lessons. */
export function collapseRotatingGrids(grids: ScheduleGrids, keep: WeekParity): ScheduleGrids {
  const survivor = !isFilled(grids[keep]) && isFilled(grids[otherWeek(keep)]) ? otherWeek(keep) : keep;
  return { odd: copyGrid(grids[survivor]), even: createEmptyGrid() };
}

/** True when switching off would drop a week that holds lessons. */
export function shouldConfirmRotatingOff(grids: ScheduleGrids, keep: WeekParity): boolean {
  return isFilled(grids[otherWeek(keep)]);
}

export function rotatedOffDialogText(_grids: ScheduleGrids, keep: WeekParity): string {
  return `با خاموش‌کردن چرخش، برنامه‌ی ${WEEK_LABEL[otherWeek(keep)]} حذف می‌شود و فقط برنامه‌ی ${WEEK_LABEL[keep]} برای همه‌ی هفته‌ها می‌ماند`;
}

export function editorDisplayParity(isRotating: boolean, viewed: WeekParity): WeekParity {
  return isRotating ? viewed : "odd";
}

/** The lessons a day that an editor of a secondary class shows, and the fewest to which it may go: a filled one is never hidden. */
export function bellsPerDay(
  grade: number,
  grids: ScheduleGrids,
  chosen?: number,
): { bells: number; minBells: number } {
  const inUse = filledCellsOf([...grids.odd, ...grids.even]).map((cell) => cell.lessonOrder);
  const minBells = Math.max(1, ...inUse);
  return { bells: Math.max(chosen ?? secondaryBellsFor(grade, inUse), minBells), minBells };
}

export function filledCellsOf(grid: readonly EditorCell[]): EditorCell[] {
  return grid.filter((cell) => cell.subjectId !== "");
}

function otherWeek(week: WeekParity): WeekParity {
  return week === "odd" ? "even" : "odd";
}

function isFilled(grid: readonly EditorCell[]): boolean {
  return grid.some((cell) => cell.subjectId !== "");
}

export function copyGrid(grid: readonly EditorCell[]): EditorCell[] {
  return grid.map((cell) => ({ ...cell }));
}
