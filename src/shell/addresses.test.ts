import { expect, test, vi } from "vitest";
import { addressOf, linkTo } from "./addresses";

test.each([
  ["/", "/"],
  ["/student", "/student"],
  ["/student/", "/student"],
  ["/student/edit/index.html", "/student/edit"],
  ["/index.html", "/"],
  ["/students/unknown", undefined],
])("the path %s names %s", (path, address) => {
  expect(addressOf(path)).toBe(address);
});

test("a link leaves out absent parameters and escapes the others", () => {
  expect(linkTo("/student", { id: "a&b", tab: undefined })).toBe("/student?id=a%26b");
  expect(linkTo("/students", { id: undefined })).toBe("/students");
});

test("in a browser that can't count parameters a link still leads to its student", () => {
  vi.spyOn(URLSearchParams.prototype, "size", "get").mockReturnValue(undefined as unknown as number);
  expect(linkTo("/student", { id: "a" })).toBe("/student?id=a");
});
