import type { Subject, WeekParity } from "@/store/core/records";
import type { EditorCell } from "./schedule-grids";

/** A subject whose lessons in the timetable differ from the official number. */
export interface WeeklyCountWarning {
  id: string;
  name: string;
  color: string;
  required: number;
  current: number;
  /** Only in a timetable of alternating weeks. */
  parity?: WeekParity;
}

/** A subject whose official number differs between odd and even weeks. */
export interface ParitySplitNote {
  id: string;
  name: string;
  odd: number;
  even: number;
}

/** For a timetable of one week. The primary grades have no official numbers yet, so nothing is warned of. */
export function buildNonRotatingWarnings(
  _subjects: readonly Subject[],
  _cells: readonly EditorCell[],
  _grade: number,
): WeeklyCountWarning[] {
  return [];
}

/** For alternating weeks, the odd one first. The primary grades have no official numbers yet, so nothing is warned of. */
export function buildRotatingWarnings(
  _subjects: readonly Subject[],
  _oddCells: readonly EditorCell[],
  _evenCells: readonly EditorCell[],
  _grade: number,
): WeeklyCountWarning[] {
  return [];
}

/** The primary grades have no official numbers yet, so no subject is known to differ. */
export function paritySplitNotes(_subjects: readonly Subject[], _grade: number): ParitySplitNote[] {
  return [];
}
