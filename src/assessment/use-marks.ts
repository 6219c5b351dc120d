import { useCallback, useState } from "react";
import type { PerformanceLevel } from "@/store/core/records";
import { getTodayString } from "@/store/rules/dates";
import { levelForScore } from "@/store/rules/scores";

export interface Mark {
  level: PerformanceLevel;
  /** Out of 20. Where levels are given directly there is none. */
  score?: number;
  /** On which it was first given: a page may stay open over night with some that aren't stored yet. */
  day: string;
}

export type Marks = ReadonlyMap<string, Mark>;

const NOBODY: Marks = new Map();

/** The marks given so far, by student. The callbacks stay the same. */
export function useMarks() {
  const [marks, setMarks] = useState(NOBODY);
  const set = useCallback((studentId: string, mark: Omit<Mark, "day"> | null) => {
    const today = getTodayString();
    setMarks((before) => {
      const after = new Map(before);
      if (mark) after.set(studentId, { ...mark, day: before.get(studentId)?.day ?? today });
      else after.delete(studentId);
      return after;
    });
  }, []);
  return {
    marks,
    setLevel: useCallback((id: string, level: PerformanceLevel | null) => set(id, level && { level }), [set]),
    setScore: useCallback(
      (id: string, score: number | null) =>
        set(id, score === null ? null : { score, level: levelForScore(score) }),
      [set],
    ),
    clear: () => setMarks(NOBODY),
    /** Takes away what has been stored; a mark given in the meantime stays. */
    drop: (stored: Marks) =>
      setMarks((now) => new Map([...now].filter(([studentId, mark]) => stored.get(studentId) !== mark))),
  };
}
