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

/**
 * Lets work that can wait take turns: each begins once the work before it has ended and the page is idle again.
 * Work that fails holds back nobody.
 */
export function createIdleQueue() {
  let last: Promise<unknown> = Promise.resolve();
  return <Result>(work: () => Result | Promise<Result>): Promise<Result> => {
    const result = last.then(pageIsIdle).then(work);
    last = result.catch(() => undefined);
    return result;
  };
}

/** The one queue of all that reads many rows without being asked, such as the daily checks, synchronisation and backups. */
export const whenIdle = createIdleQueue();

/** The queue of all scripts that come before they are wanted: a sheet's script doesn't wait for a backup. */
export const fetchInTurn = createIdleQueue();
