import { expect, test } from "vitest";
import { documentPathOf, fitsBuild, isExpectedType, routeOf } from "./rules";

const site = "https://app.example";

test.each([
  ["https://media.example/assets/1.mp4", "media"],
  ["https://other.example/assets/1.mp4", undefined],
  ["/api/v1/health", "api"],
  ["/assets/v1/notes.js", "api"],
  ["/assets/main-abc.js?v=2", "static"],
  ["/img/logo.png", "image"],
  ["/fonts/a.woff2", "furniture"],
  ["/icons/icon.svg", "furniture"],
  ["/manifest.json", "other"],
  ["/apis", "other"],
])("a request for %s is of the kind %s", (address, route) => {
  const url = new URL(address, site).href;
  expect(routeOf({ method: "GET", mode: "cors", url }, site, "media.example")).toBe(route);
  expect(routeOf({ method: "POST", mode: "cors", url }, site, "media.example")).toBeUndefined();
});

test("a page is a document at any address of the site", () => {
  const url = `${site}/api/v1/health`;
  expect(routeOf({ method: "GET", mode: "navigate", url }, site, "")).toBe("document");
});

test("media kept at the site's own address leave the scripts alone", () => {
  const url = `${site}/assets/main-abc.js`;
  expect(routeOf({ method: "GET", mode: "cors", url }, site, "app.example")).toBe("static");
});

test.each([
  ["/", "/index.html"],
  ["/students//", "/students/index.html"],
  ["/student/edit", "/student/edit/index.html"],
  ["/student/index.html", "/student/index.html"],
])("the document of %s is %s", (path, document) => {
  expect(documentPathOf(path)).toBe(document);
});

test.each([
  ["/assets/main-abc.js", "text/javascript; charset=utf-8", true],
  ["/assets/main-abc.js", "text/html; charset=utf-8", false],
  ["/icons/icon.svg", null, true],
  ["/students/index.html", "Text/HTML", true],
  ["/students/index.html", "application/json", false],
])("%s may come as %s: %s", (path, type, expected) => {
  expect(isExpectedType(path, type)).toBe(expected);
});

test("a document fits only the build that holds all its scripts", () => {
  const paths = new Set(["/assets/main-1.js", "/assets/look-1.css"]);
  const html = (script: string) =>
    `<link rel="stylesheet" href="/assets/look-1.css"><script type="module" src="/assets/${script}"></script>`;
  expect(fitsBuild(html("main-1.js"), paths)).toBe(true);
  expect(fitsBuild(html("main-2.js"), paths)).toBe(false);
});
