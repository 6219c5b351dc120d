import { isSecondaryGrade } from "@/store/rules/grades";

/** What another grade asks first: with history behind it, it usually means a new school year. */
export type GradeChange = "none" | "confirm" | "newYear";

export function gradeChangeCheck(oldGrade: number, newGrade: number, hasHistory: boolean): GradeChange {
  if (oldGrade === newGrade) return "none";
  if (hasHistory) return "newYear";
  return isSecondaryGrade(oldGrade) || isSecondaryGrade(newGrade) ? "confirm" : "none";
}
