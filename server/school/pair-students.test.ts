import { expect, test } from "vitest";
import { pairStudents } from "./pair-students";

const own = (id: string, codeTrace: string | null = null, personId = id, orgStudentId?: string) => ({
  id,
  personId,
  codeTrace,
  orgStudentId,
});
const person = (studentRecordId: string) => ({ orgStudentId: "s", studentRecordId, method: "person" });
const bidx = (studentRecordId: string) => ({ orgStudentId: "s", studentRecordId, method: "bidx" });

test.each([
  ["the row that belongs to her already", [own("a", null, "a", "s"), own("b")], [person("a")], []],
  [
    "the row of the person whom the teacher had last year",
    [own("a", null, "last"), own("b")],
    [person("a")],
    [],
  ],
  ["an equal national code", [own("a", "code"), own("b", "other")], [bidx("a")], []],
  ["the person before the code", [own("a", "code"), own("b", null, "last")], [person("b")], []],
  ["two rows of the same code", [own("a", "code"), own("b", "code")], [], ["s"]],
  ["two rows of the same person", [own("a", "code", "last"), own("b", null, "last")], [], ["s"]],
  ["nobody", [own("a"), own("b", "other")], [], []],
])("%s", (_, rows, pairs, ambiguous) => {
  const student = { id: "s", codeTrace: "code", personId: "last" };
  expect(pairStudents([student], rows)).toEqual({ pairs, ambiguous });
});

test("a row taken by one student isn't offered to another, and no code is no equal code", () => {
  const students = [
    { id: "s", codeTrace: null, personId: "last" },
    { id: "t", codeTrace: "code", personId: undefined },
    { id: "u", codeTrace: null, personId: undefined },
  ];
  expect(pairStudents(students, [own("a", "code", "last"), own("b")])).toEqual({
    pairs: [person("a")],
    ambiguous: [],
  });
});
