import { expect, test } from "vitest";
import { toLatinDigits, toPersianDigits } from "./digits";
import {
  branchLabelFa,
  gradeHasBranches,
  gradeOrdinalFa,
  isSecondaryGrade,
  SCHOOL_STAGES,
  schoolStageOf,
} from "./grades";

test("the stages cover the twelve grades, each in its own", () => {
  const stages = SCHOOL_STAGES.flatMap(({ stage, grades }) => grades.map((grade) => [grade, stage]));
  expect(stages.map(([grade]) => grade)).toEqual([1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12]);
  for (const [grade, stage] of stages) expect(schoolStageOf(Number(grade))).toBe(stage);
  expect(schoolStageOf(undefined)).toBe("elementary");
});

test("secondary from 7, branches from 10", () => {
  expect([6, 7, 12, 13, undefined].map(isSecondaryGrade)).toEqual([false, true, true, false, false]);
  expect([9, 10, 12, 13].map(gradeHasBranches)).toEqual([false, true, true, false]);
});

test("names of grades and branches, and what has none", () => {
  expect([gradeOrdinalFa(1), gradeOrdinalFa(12), gradeOrdinalFa(13)]).toEqual(["اول", "دوازدهم", "13"]);
  expect([branchLabelFa("hum"), branchLabelFa("art"), branchLabelFa(undefined)]).toEqual([
    "علوم انسانی",
    "",
    "",
  ]);
});

test("digits change and everything else stays", () => {
  expect(toPersianDigits("۱۴۰۵-1406، کلاس 7.5")).toBe("۱۴۰۵-۱۴۰۶، کلاس ۷.۵");
  expect(toPersianDigits(-1290)).toBe("-۱۲۹۰");
  expect(toLatinDigits("۰۹۱۲ ٠٩١٢ ب")).toBe("0912 0912 ب");
});
