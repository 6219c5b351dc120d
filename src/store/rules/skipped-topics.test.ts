import { expect, test } from "vitest";
import { classifySkips } from "./skipped-topics";

test("only dropped and taught topics stop being pending", () => {
  expect(
    classifySkips([
      { lessonContentId: "old" },
      { lessonContentId: "later", kind: "deferred" },
      { lessonContentId: "never", kind: "dropped" },
      { lessonContentId: "done", kind: "taught_already" },
    ]),
  ).toEqual({
    deferred: new Set(["old", "later"]),
    dropped: new Set(["never"]),
    taughtAlready: new Set(["done"]),
    excluded: new Set(["never", "done"]),
  });
});
