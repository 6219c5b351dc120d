import { expect, test } from "vitest";
import { homeworkFormSchema } from "./homework-form-schema";

const homework = { subjectId: "math", title: "تمرین" };

test.each([
  ["what is optional may be left out", {}, {}],
  ["an empty text counts as left out", { description: "", dueDate: "" }, {}],
  ["what is given stays", { description: "با مداد", dueDate: "2026-11-09" }, undefined],
])("%s", (_, given, expected = given) => {
  expect(homeworkFormSchema.parse({ ...homework, ...given })).toEqual({ ...homework, ...expected });
});

test("a long description is refused", () => {
  expect(homeworkFormSchema.safeParse({ ...homework, description: "آ".repeat(501) }).success).toBe(false);
});
