import type { Branch } from "@/store/core/records";
import { WEEKDAYS } from "@/store/rules/dates";
import { DEFAULT_SUBJECTS } from "@/store/rules/default-subjects";
import { gradeOrdinalFa, MAX_GRADE, MIN_GRADE, SECONDARY_BRANCHES } from "@/store/rules/grades";
import { FAMILY_STATUS_OPTIONS, SPECIAL_NEED_OPTIONS } from "@/store/rules/identity-options";
import { comparable } from "./csv-table";

/** What offices write as the application shows it. Undefined is what it doesn't know. */

export const readBranch = byLabel(SECONDARY_BRANCHES);
export const readSpecialNeed = byLabel(SPECIAL_NEED_OPTIONS);
export const readParentsStatus = byLabel(FAMILY_STATUS_OPTIONS);
/** 1 = Saturday to 5 = Wednesday. */
export const readSchoolDay = byLabel(
  WEEKDAYS.slice(0, 5).map((label, index) => ({ label, value: index + 1 })),
);

/** ۳ or سوم */
export function readGrade(text: string): number | undefined {
  const grades = Array.from({ length: MAX_GRADE - MIN_GRADE + 1 }, (_, index) => MIN_GRADE + index);
  return grades.find((grade) => [String(grade), gradeOrdinalFa(grade)].includes(comparable(text)));
}

/** The ids of a class's subjects by their names. */
export function subjectsOf({ grade, branch }: { grade: number; branch: Branch | null }) {
  const subjects = DEFAULT_SUBJECTS.filter(
    (subject) => subject.grade === grade && (subject.branch ?? null) === branch,
  );
  return byLabel(subjects.map(({ id, name }) => ({ label: name, value: id })));
}

function byLabel<Value>(options: readonly { label: string; value: Value }[]) {
  const values = new Map(options.map(({ label, value }) => [comparable(label), value]));
  return (text: string) => values.get(comparable(text));
}
