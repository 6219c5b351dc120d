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
  ["empty parts fall away", ["px-2", false, undefined, null, "", "px-4"], "px-4"],
])("%s", (_, parts, joined) => {
  expect(cn(...parts)).toBe(joined);
});
