import type { WeekParity } from "@/store/core/records";
import { isDateText, isRecord } from "./untrusted";

/** One lesson of a school's timetable. */
export interface ScheduleCell {
  /** 1 = Saturday to 5 = Wednesday. */
  dayOfWeek: number;
  lessonOrder: number;
  subjectId: string;
  /** Null for a lesson held every week. */
  weekParity: WeekParity | null;
}

export interface SchoolSchedule {
  cells: ScheduleCell[];
  rotationAnchor: string | null;
}

/** The school's timetable as its server sends it; a broken cell is left out. */
export function parseSchoolSchedule(payload: unknown): SchoolSchedule | undefined {
  if (!isRecord(payload) || !Array.isArray(payload.cells)) return undefined;
  return {
    cells: payload.cells.flatMap((cell) => readCell(cell) ?? []),
    rotationAnchor: isDateText(payload.rotationAnchor) ? payload.rotationAnchor : null,
  };
}

/** Equal timetables give equal lists of texts, in whatever order their cells come. */
export function encodeScheduleCells(cells: readonly ScheduleCell[]): string[] {
  const texts = cells.map(
    (cell) => `${cell.dayOfWeek}:${cell.lessonOrder}:${cell.weekParity ?? "all"}:${cell.subjectId}`,
  );
  return [...new Set(texts)].sort();
}

export function decodeScheduleCells(texts: unknown): ScheduleCell[] {
  if (!Array.isArray(texts)) return [];
  return texts.flatMap((text) => {
    const parts = typeof text === "string" && /^(\d):(\d):(all|odd|even):(.+)$/.exec(text);
    if (!parts) return [];
    const [, day, lesson, weeks, subjectId] = parts;
    const weekParity = weeks === "all" ? null : weeks;
    return readCell({ dayOfWeek: Number(day), lessonOrder: Number(lesson), subjectId, weekParity }) ?? [];
  });
}

export function sameScheduleCells(a: readonly ScheduleCell[], b: readonly ScheduleCell[]): boolean {
  const textsOfB = encodeScheduleCells(b);
  const textsOfA = encodeScheduleCells(a);
  return textsOfA.length === textsOfB.length && textsOfA.every((text, index) => text === textsOfB[index]);
}

function readCell(value: unknown): ScheduleCell | undefined {
  if (!isRecord(value)) return undefined;
  const { dayOfWeek, lessonOrder, subjectId, weekParity = null } = value;
  if (!isOneToFive(dayOfWeek) || !isOneToFive(lessonOrder)) return undefined;
  if (typeof subjectId !== "string" || !/^[A-Za-z0-9_.:-]{1,64}$/.test(subjectId)) return undefined;
  if (weekParity !== null && weekParity !== "odd" && weekParity !== "even") return undefined;
  return { dayOfWeek, lessonOrder, subjectId, weekParity };
}

function isOneToFive(value: unknown): value is number {
  return typeof value === "number" && Number.isInteger(value) && value >= 1 && value <= 5;
}
