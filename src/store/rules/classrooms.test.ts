import { expect, test } from "vitest";
import {
  branchOf,
  currentClassroomsOf,
  mySubjectIdsOf,
  withArchivedAt,
  withoutArchivedAt,
} from "./classrooms";

const JUNE = "2026-06-01T08:00:00.000Z";
const JULY = "2026-07-01T08:00:00.000Z";

function classroom(id: string, fields: object = {}) {
  return { id, name: "الف", grade: 3, createdAt: JUNE, deletedAt: null, ...fields };
}

test("current classrooms are live and not archived, in one lasting order", () => {
  const rows = [
    classroom("late", { createdAt: JULY, grade: 1 }),
    classroom("name-پ", { name: "پ" }),
    classroom("b"),
    classroom("name-ب", { name: "ب" }),
    classroom("a"),
    classroom("lower", { grade: 2, name: "ی" }),
    classroom("archived", { archivedAt: JULY }),
    classroom("deleted", { deletedAt: JULY }),
  ];
  const ids = currentClassroomsOf(rows).map(({ id }) => id);
  expect(ids).toEqual(["lower", "a", "b", "name-ب", "name-پ", "late"]);
});

test("unarchiving takes the key away", () => {
  expect(withoutArchivedAt(withArchivedAt(classroom("a"), JULY))).toStrictEqual(classroom("a"));
});

test("a branch counts only on a grade that has branches", () => {
  expect(branchOf({ grade: 10, branch: "hum" })).toBe("hum");
  expect(branchOf({ grade: 7, branch: "hum" })).toBeUndefined();
  expect(branchOf({ grade: 10, branch: "art" })).toBeUndefined();
  expect(branchOf(undefined)).toBeUndefined();
});

test("an empty list of own subjects is no list", () => {
  expect(mySubjectIdsOf({ mySubjectIds: [] })).toBeUndefined();
  expect(mySubjectIdsOf({ mySubjectIds: ["s1"] })).toEqual(["s1"]);
});
