const LONGEST_WAIT_MS = 3000;

/** Ends once the page has loaded and has nothing better to do, at most three seconds later. For work that must not slow the first screen. */
export async function pageIsIdle(): Promise<void> {
  if (document.readyState !== "complete") {
    await new Promise<unknown>((resolve) => window.addEventListener("load", resolve, { once: true }));
  }
  await new Promise<unknown>((resolve) => {
    // Safari has no idle callbacks.
    if ("requestIdleCallback" in window) window.requestIdleCallback(resolve, { timeout: LONGEST_WAIT_MS });
    else setTimeout(resolve, LONGEST_WAIT_MS);
  });
}
