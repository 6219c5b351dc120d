import { expect, test } from "vitest";
import { getPerformanceLabel } from "./performance-levels";

test("a level is shown by its name, any other text as it is", () => {
  expect([getPerformanceLabel("good"), getPerformanceLabel("toString")]).toEqual(["خوب", "toString"]);
});
