import { expect, test } from "vitest";
import { createBaseEntity } from "@/store/core/ids";
import type { Subject } from "@/store/core/records";
import { buildNonRotatingWarnings, buildRotatingWarnings, paritySplitNotes } from "./weekly-count-warnings";

const subjects = ["علوم", "هنر", "مطالعات اجتماعی", "شطرنج"].map(
  (name, index): Subject => ({
    ...createBaseEntity(),
    id: name,
    name,
    grade: 3,
    sortOrder: index,
    color: "",
    icon: "",
    isDefault: true,
  }),
);

const cells = (...names: string[]) => names.map((subjectId) => ({ subjectId }));
const science = cells("علوم", "علوم", "علوم");

test("one week can't hold a half, so subjects that alternate officially are only noted", () => {
  expect(buildNonRotatingWarnings(subjects, science, 3)).toMatchObject([
    { name: "مطالعات اجتماعی", required: 2, current: 0 },
  ]);
  expect(paritySplitNotes(subjects, 3)).toEqual([
    { id: "علوم", name: "علوم", odd: 3, even: 2 },
    { id: "هنر", name: "هنر", odd: 1, even: 2 },
  ]);
  expect(paritySplitNotes(subjects, 2)).toEqual([]);
});

test("alternating weeks are measured each by its own number, the odd one first", () => {
  const rest = cells("هنر", "مطالعات اجتماعی", "مطالعات اجتماعی");
  const warnings = buildRotatingWarnings(subjects, [...science, ...rest], [...science, ...rest], 3);
  expect(warnings.map(({ name, parity, required, current }) => [name, parity, required, current])).toEqual([
    ["علوم", "even", 2, 3],
    ["هنر", "even", 2, 1],
  ]);
});

test("lessons without an official number and secondary classes are never warned of", () => {
  const onlySocial = subjects.filter(({ name }) => name === "مطالعات اجتماعی");
  expect(buildNonRotatingWarnings(onlySocial, cells("مطالعات اجتماعی"), 2)).toEqual([]);
  expect(buildNonRotatingWarnings(subjects, [], 8)).toEqual([]);
  expect(buildRotatingWarnings(subjects, [], [], 8)).toEqual([]);
});
