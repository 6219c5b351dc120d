import type { Branch } from "@/store/core/records";

export type SchoolStage = "elementary" | "lowerSecondary" | "upperSecondary";

export const MIN_GRADE = 1;
export const MAX_GRADE = 12;

export const SCHOOL_STAGES: readonly { stage: SchoolStage; label: string; grades: readonly number[] }[] = [
  { stage: "elementary", label: "ابتدایی", grades: [1, 2, 3, 4, 5, 6] },
  { stage: "lowerSecondary", label: "متوسطه‌ی اول", grades: [7, 8, 9] },
  { stage: "upperSecondary", label: "متوسطه‌ی دوم", grades: [10, 11, 12] },
];

export const SECONDARY_BRANCHES: readonly { value: Branch; label: string }[] = [
  { value: "math", label: "ریاضی و فیزیک" },
  { value: "exp", label: "علوم تجربی" },
  { value: "hum", label: "علوم انسانی" },
  { value: "isl", label: "علوم و معارف اسلامی" },
];

const ORDINALS = [
  "اول",
  "دوم",
  "سوم",
  "چهارم",
  "پنجم",
  "ششم",
  "هفتم",
  "هشتم",
  "نهم",
  "دهم",
  "یازدهم",
  "دوازدهم",
];

/** A grade not yet known counts as elementary. */
export function schoolStageOf(grade: number | null | undefined): SchoolStage {
  if (!isSecondaryGrade(grade)) return "elementary";
  return gradeHasBranches(grade) ? "upperSecondary" : "lowerSecondary";
}

export function isSecondaryGrade(grade: number | null | undefined): boolean {
  return grade != null && grade >= 7 && grade <= MAX_GRADE;
}

export function gradeHasBranches(grade: number | null | undefined): boolean {
  return grade != null && grade >= 10 && grade <= MAX_GRADE;
}

export function isSecondaryBranch(value: unknown): value is Branch {
  return SECONDARY_BRANCHES.some((branch) => branch.value === value);
}

export function gradeOrdinalFa(grade: number): string {
  return ORDINALS[grade - 1] ?? String(grade);
}

/** Empty for a value that names no branch. */
export function branchLabelFa(branch: string | null | undefined): string {
  return SECONDARY_BRANCHES.find(({ value }) => value === branch)?.label ?? "";
}
