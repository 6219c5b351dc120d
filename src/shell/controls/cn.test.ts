import { expect, test } from "vitest";
import { cn } from "./cn";

test.each([
  [
    "a size and a colour live side by side",
    ["text-2xs text-muted-foreground"],
    "text-2xs text-muted-foreground",
  ],
  [
    "the later colour wins",
    ["text-primary-ink", "text-destructive-foreground"],
    "text-destructive-foreground",
  ],
  ["the later size wins", ["text-base", "text-2xs"], "text-2xs"],
  ["a caller's height replaces the least height", ["tall-12", "h-9"], "h-9"],
  ["so does a caller's own least height", ["tall-12", "min-h-9"], "min-h-9"],
  ["a least height stays beside a full height", ["min-h-0 h-full"], "min-h-0 h-full"],
  ["a padding on all sides replaces that of two", ["px-4 pb-4", "p-0"], "p-0"],
  ["one side replaces only itself", ["p-4", "ps-2"], "p-4 ps-2"],
  ["a width and a colour of the border too", ["border border-line", "border-2"], "border-line border-2"],
  ["no border at all", ["border-b border-line", "border-0"], "border-line border-0"],
  [
    "what holds on a condition leaves the rest",
    ["bg-muted active:bg-muted", "bg-card"],
    "active:bg-muted bg-card",
  ],
  [
    "brackets may hold colons",
    ["has-[[data-row]:active]:bg-muted bg-(image:--sheen) bg-muted", "bg-primary"],
    "has-[[data-row]:active]:bg-muted bg-(image:--sheen) bg-primary",
  ],
  ["a box in a line keeps its own measures", ["flex flex-1 flex-wrap gap-2"], "flex flex-1 flex-wrap gap-2"],
  ["empty parts fall away", ["px-2", false, undefined, null, "", "px-4"], "px-4"],
])("%s", (_, parts, joined) => {
  expect(cn(...parts)).toBe(joined);
});
