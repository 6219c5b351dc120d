import type { Subject, WeekParity } from "@/store/core/records";
import { isSecondaryGrade } from "@/store/rules/grades";
import type { EditorCell } from "./schedule-grids";
import { getRequiredSessions, isParitySubject } from "./weekly-hours";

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

type CountedCell = Pick<EditorCell, "subjectId">;

/** For a timetable of one week. It can never hold a half, so the subjects that alternate officially are left out. */
export function buildNonRotatingWarnings(
  subjects: readonly Subject[],
  cells: readonly CountedCell[],
  grade: number,
): WeeklyCountWarning[] {
  return differencesOf(
    subjects.filter((subject) => !isParitySubject(grade, subject.name)),
    cells,
    grade,
  );
}

/** For alternating weeks, the odd one first. */
export function buildRotatingWarnings(
  subjects: readonly Subject[],
  oddCells: readonly CountedCell[],
  evenCells: readonly CountedCell[],
  grade: number,
): WeeklyCountWarning[] {
  return [
    ...differencesOf(subjects, oddCells, grade, "odd"),
    ...differencesOf(subjects, evenCells, grade, "even"),
  ];
}

export function paritySplitNotes(subjects: readonly Subject[], grade: number): ParitySplitNote[] {
  return subjects
    .filter(({ name }) => isParitySubject(grade, name))
    .map(({ id, name }) => ({
      id,
      name,
      odd: getRequiredSessions(grade, name, "odd"),
      even: getRequiredSessions(grade, name, "even"),
    }));
}

/** The teacher of a secondary class fills in only lessons of their own, so nothing is counted there. */
function differencesOf(
  subjects: readonly Subject[],
  cells: readonly CountedCell[],
  grade: number,
  parity?: WeekParity,
): WeeklyCountWarning[] {
  if (isSecondaryGrade(grade)) return [];
  return subjects
    .map(({ id, name, color, branch }) => ({
      id,
      name,
      color,
      required: getRequiredSessions(grade, name, parity, branch),
      current: cells.filter((cell) => cell.subjectId === id).length,
      ...(parity && { parity }),
    }))
    .filter(({ required, current }) => required > 0 && current !== required);
}
