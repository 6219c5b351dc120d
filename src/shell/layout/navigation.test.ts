import { expect, test } from "vitest";
import { BOTTOM_NAV_ITEMS, isActiveItem, type NavItem, SIDEBAR_ITEMS } from "./navigation";

const active = (items: readonly NavItem[], path: string) =>
  items.filter((item) => isActiveItem(item, path)).map(({ href }) => href);

test.each([
  ["/home", "/home", "/home"],
  ["/student/monthly-report", "/students", "/students"],
  ["/students/new", "/students", "/students"],
  ["/schedule/edit", "/schedule", "/schedule"],
  ["/reports/behavior", "/reports", "/reports"],
  ["/settings/", "/settings", "/settings"],
  ["/ai-hub", "/ai-hub", undefined],
  ["/lesson-today", undefined, undefined],
])("on %s the sidebar marks %s and the bottom navigation %s", (path, inSidebar, atBottom) => {
  expect(active(SIDEBAR_ITEMS, path)).toEqual(inSidebar ? [inSidebar] : []);
  expect(active(BOTTOM_NAV_ITEMS, path)).toEqual(atBottom ? [atBottom] : []);
});
