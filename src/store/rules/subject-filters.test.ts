import { expect, test } from "vitest";
import type { Branch } from "@/store/core/records";
import {
  gradeSubjectsOf,
  isMySubjectOf,
  isSubjectOfClassroom,
  subjectsForClassroom,
} from "./subject-filters";

function subject(
  id: string,
  grade: number,
  sortOrder: number,
  branch?: Branch,
  deletedAt: string | null = null,
) {
  return { id, grade, sortOrder, branch, deletedAt };
}

const subjects = [
  subject("later", 3, 2),
  subject("first", 3, 1),
  subject("also-second", 3, 2),
  subject("deleted", 3, 0, undefined, "2026-06-01T08:00:00.000Z"),
  subject("other-grade", 4, 1),
  subject("math-10", 10, 1, "math"),
  subject("hum-10", 10, 1, "hum"),
  subject("all-10", 10, 2),
];
const idsOf = (rows: { id: string }[]) => rows.map(({ id }) => id);

test("a grade's live subjects come in their order", () => {
  expect(idsOf(gradeSubjectsOf(subjects, { grade: 3 }))).toEqual(["first", "later", "also-second"]);
});

test.each([
  ["hum", ["hum-10", "all-10"]],
  [undefined, ["all-10"]],
  ["art", ["all-10"]],
])("a classroom of branch %s gets the subjects of no other branch", (branch, ids) => {
  expect(idsOf(subjectsForClassroom(subjects, { grade: 10, branch }))).toEqual(ids);
});

test("a teacher's own subjects narrow the classroom's, not the choice of the grade", () => {
  const classroom = { grade: 3, mySubjectIds: ["first", "other-grade"] };
  expect(idsOf(subjectsForClassroom(subjects, classroom))).toEqual(["first"]);
  expect(idsOf(gradeSubjectsOf(subjects, classroom))).toHaveLength(3);
  expect(subjectsForClassroom(subjects, { grade: 3, mySubjectIds: [] })).toHaveLength(3);
});

test("a deleted subject still belongs to its classroom; without a classroom nothing does", () => {
  const deleted = subject("deleted", 3, 0, undefined, "2026-06-01T08:00:00.000Z");
  expect(isSubjectOfClassroom(deleted, { grade: 3 })).toBe(true);
  expect(isSubjectOfClassroom(deleted, undefined)).toBe(false);
  expect(isMySubjectOf(undefined, "deleted")).toBe(true);
});
