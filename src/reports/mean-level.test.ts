import { expect, test } from "vitest";
import type { PerformanceLevel } from "@/store/core/records";
import { meanLevel } from "./mean-level";

test.each<[PerformanceLevel[], PerformanceLevel | undefined]>([
  [[], undefined],
  [["veryGood", "good"], "veryGood"],
  [["good", "acceptable"], "good"],
  [["acceptable", "needsEffort"], "acceptable"],
  [["needsEffort", "needsEffort", "acceptable"], "needsEffort"],
])("the mean of %s is %s", (levels, mean) => {
  expect(meanLevel(levels)).toBe(mean);
});
