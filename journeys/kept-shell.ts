import { expect, type Page } from "@playwright/test";

/** Waits until the browser holds the whole application, so that it opens without a network. */
export async function untilShellIsKept(page: Page): Promise<void> {
  const isKept = () => page.evaluate(async () => Boolean(await caches.match("/.whole")));
  await expect.poll(isKept, { timeout: 60_000 }).toBe(true);
}
