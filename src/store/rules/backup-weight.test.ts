import { expect, test } from "vitest";
import { backupWeight, isSharpDrop } from "./backup-weight";

test.each([
  ["no counts at all", undefined, undefined],
  ["counts of what every device has", { subjects: 40, appSettings: 1 }, 0],
  [
    "records beside broken counts",
    { students: 30, exams: 2, homework: -5, attendance: "9", aiResults: 1.5 },
    32,
  ],
])("%s", (_, counts, weight) => {
  expect(backupWeight(counts)).toBe(weight);
});

test("half is no sharp drop yet", () => {
  expect([isSharpDrop(49, 100), isSharpDrop(50, 100)]).toEqual([true, false]);
});
