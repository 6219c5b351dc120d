import { expect, test } from "vitest";
import { mergeChanges } from "./merge-changes";

const opened = { name: "سوم الف", grade: 3, owner: "father", phone: "1", notes: ["a"] };

test.each([
  ["nothing changed in the form", {}, { name: "سوم ب", grade: 4 }, { name: "سوم ب", grade: 4 }],
  [
    "a field changed on both sides: the form's counts",
    { name: "سوم ج" },
    { name: "سوم ب" },
    { name: "سوم ج" },
  ],
  ["different fields", { name: "سوم ج" }, { grade: 4 }, { name: "سوم ج", grade: 4 }],
  ["an equal list isn't a change", { notes: ["a"] }, { notes: ["a", "b"] }, { notes: ["a", "b"] }],
  ["a group goes together", { phone: "2" }, { owner: "mother", phone: "3" }, { owner: "father", phone: "2" }],
])("%s", (_, changed, stored, result) => {
  const merged = mergeChanges({ ...opened, ...changed }, opened, { ...opened, ...stored }, [
    "owner",
    "phone",
  ]);
  expect(merged).toEqual({ ...opened, ...result });
});

test("an emptied field is emptied", () => {
  expect(mergeChanges<{ note?: string | undefined }>({}, { note: "a" }, { note: "b" })).toEqual({
    note: undefined,
  });
});
