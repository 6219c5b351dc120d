import { expect, test } from "vitest";
import { subjectColorCategory, subjectColorVar } from "./subject-colors";

test.each([
  ["#dc2626", "cherry"],
  ["#ea580c", "ember"],
  ["#a16207", "sun"],
  ["#65a30d", "leaf"],
  ["#16a34a", "mint"],
  ["#0f766e", "lagoon"],
  ["#0891b2", "sky"],
  ["#2563eb", "ocean"],
  ["#7c3aed", "grape"],
  ["#db2777", "blossom"],
  ["#6366F1", "ocean"],
  ["#ff00ff", "blossom"],
  ["#ff002a", "cherry"],
  ["  DC2626 ", "cherry"],
  ["#808080", "ocean"],
  ["#f00", "ocean"],
  ["red", "ocean"],
  [undefined, "ocean"],
])("%s falls to %s", (color, category) => {
  expect(subjectColorCategory(color)).toBe(category);
  expect(subjectColorVar(color)).toBe(`var(--cat-${category}-vivid)`);
});
