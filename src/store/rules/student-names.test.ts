import { expect, test } from "vitest";
import { findDuplicateStudents, fullNameOf, normalizeStudentName, sortStudentsByName } from "./student-names";

function student(id: string, firstName: string, lastName: string) {
  return { id, firstName, lastName };
}

test("students are listed as a Persian register lists them", () => {
  const sorted = sortStudentsByName([
    student("8", "رضا", "گلستانی"),
    student("7", "سارا", "گل\u200cمحمدی"),
    student("6", "آرش", "گل  محمدی"),
    student("5", "علی", "پارسا"),
    student("4", "علی", "پارسا"),
    student("3", "علی 10", "ابراهیمی"),
    student("2", "علی 9", "ابراهیمی"),
    { id: "1" },
  ]);
  expect(sorted.map(({ id }) => id).join("")).toBe("12345678");
});

test("names typed on an Arabic keyboard meet the Persian ones", () => {
  expect(normalizeStudentName("  علي   كريمي ")).toBe("علی کریمی");
  expect(normalizeStudentName("گل\u200cمحمدی")).toBe("گل\u200cمحمدی");
});

test("namesakes are found by what the names say, without the students left out", () => {
  const list = [
    student("a", "علی", "کریمی"),
    student("b", "علي", " كريمي"),
    student("c", "مریم", "کریمی"),
    student("d", "علی", "کریمی"),
  ];
  expect([...findDuplicateStudents(list)]).toEqual([
    ["0", 3],
    ["1", 3],
    ["3", 3],
  ]);
  const byId = findDuplicateStudents(list, new Set(["d"]), ({ id }) => id);
  expect([...byId]).toEqual([
    ["a", 2],
    ["b", 2],
  ]);
});

test("a missing name reads as empty", () => {
  const nameless = JSON.parse('{"id":"b","firstName":"سارا","lastName":null}');
  const others = [{ id: "a", firstName: "علی", lastName: "رضایی" }];
  expect(sortStudentsByName([...others, nameless]).map(({ id }) => id)).toEqual(["b", "a"]);
  expect(fullNameOf(nameless)).toBe("سارا");
  expect(findDuplicateStudents([nameless, nameless]).size).toBe(2);
});
