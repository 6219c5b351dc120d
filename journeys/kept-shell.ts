import { expect, type Page } from "@playwright/test";

/**
 * The builds that the browser keeps, oldest first: `await keptBuilds(page).toEqual(["whole"])`. It fills them while
 * nobody waits, so this may take a while.
 */
export const keptBuilds = (page: Page) =>
  expect.poll(
    () =>
      page.evaluate(async () => {
        const names = (await caches.keys()).filter((name) => name.startsWith("dv-shell-"));
        const marks = await Promise.all(names.map((cacheName) => caches.match("/.whole", { cacheName })));
        return marks.map((mark) => (mark ? "whole" : "part"));
      }),
    { timeout: 200_000 },
  );

/** Waits until the browser holds the whole application, so that it opens without a network. */
export const untilShellIsKept = (page: Page) => keptBuilds(page).toEqual(["whole"]);
